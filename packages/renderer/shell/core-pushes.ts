import type { AnyRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { isNotificationNavigateTarget } from '#shared/ipc/notification-target'
import { newNoteTarget } from './sidebar/new-note-target'

/** Follows clicks on the tray's menu and on system notifications. The core sends them to the main window only. */
export function useCorePushes(router: AnyRouter): void {
  useEffect(() => {
    const bridge = getDesktopBridge()
    if (bridge === null) return

    const stopTray = bridge.tray.onNavigate((action) => {
      if (action === 'new-chat') void router.navigate({ href: '/ai' })
      else void router.navigate(newNoteTarget?.() ?? { href: '/boards' })
    })
    const stopNotifications = bridge.notification.onNavigate((target) => {
      if (!isNotificationNavigateTarget(target) || target.kind !== 'agent-session') return
      void router.navigate({ href: `/ai/${target.sessionId}` })
    })
    return () => {
      stopTray()
      stopNotifications()
    }
  }, [router])
}
