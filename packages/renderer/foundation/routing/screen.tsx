import { lazyRouteComponent, type RouteComponent } from '@tanstack/react-router'
import { useLocale } from '#renderer/messages/locale'

/** A route's screen, loaded on first use and re-rendered when the language changes. */
export function screen<Module extends Record<Name, RouteComponent>, Name extends string>(
  load: () => Promise<Module>,
  name: Name,
): RouteComponent {
  const Screen = lazyRouteComponent(load, name) as RouteComponent
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each route, while the modules load
  const LocalizedScreen: RouteComponent = () => {
    useLocale()
    return <Screen />
  }
  LocalizedScreen.preload = () => Screen.preload?.()
  return LocalizedScreen
}
