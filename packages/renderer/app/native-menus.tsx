import { useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { useLocale } from '#renderer/messages/locale'
import { useCorePushes } from './core-pushes'
import { nativeMenuLabels } from './native-menu-labels'

/** Gives the tray and the menu bar their texts, and follows the tray's commands. The core ignores repeated labels. */
export function NativeMenus() {
  const { locale } = useLocale()
  useCorePushes(useRouter())
  // biome-ignore lint/correctness/useExhaustiveDependencies: the messages read the locale themselves
  useEffect(() => {
    void getDesktopBridge()?.tray.setLabels(nativeMenuLabels())
  }, [locale])
  return null
}
