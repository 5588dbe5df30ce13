import type { RouteComponent } from '@tanstack/react-router'
import { useLocale } from '#renderer/messages/locale'
import { lazyComponent } from './lazy-component'

/** A route's screen, loaded on first use and re-rendered when the language changes. */
export function screen<Module extends Record<Name, RouteComponent>, Name extends string>(
  load: () => Promise<Module>,
  name: Name,
): RouteComponent {
  const Screen = lazyComponent(load, name) as RouteComponent
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each route, while the modules load
  const LocalizedScreen: RouteComponent = () => {
    useLocale()
    return <Screen />
  }
  LocalizedScreen.preload = () => Screen.preload?.()
  return LocalizedScreen
}
