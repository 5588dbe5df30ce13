import { isNotificationNavigateTarget, type NotificationNavigateTarget } from '#shared/ipc/notification-target'
import { createListeners } from '#shared/state/listeners'
import { getDesktopBridge } from '../platform/desktop-bridge'
import { unwrapIpcResultOr } from '../platform/ipc-result'
import { subscribeAuthChange } from '../session/session'
import { createStoredSetting } from '../stored-setting'
import type { NotificationText } from './notification-text'

/** The user's switch for system notifications of this device. */
export const systemNotificationSetting = createStoredSetting<boolean>({
  key: 'tessaloom.notification.system-enabled',
  parse: (stored) => (typeof stored === 'boolean' ? stored : undefined),
  fallback: true,
})

export const isSystemNotificationEnabled = systemNotificationSetting.get

const clickListeners = createListeners<[NotificationNavigateTarget]>()

/** Leads where a click on a notification would, for a notice that is shown in its place. */
export const followNotification = clickListeners.emit

/** Follows clicks on notifications that lead to something in this page. */
export function subscribeNotificationClicks(listener: (target: NotificationNavigateTarget) => void): () => void {
  const stopListening = clickListeners.add(listener)
  const stop = getDesktopBridge()?.notification.onNavigate((target) => {
    if (isNotificationNavigateTarget(target)) listener(target)
  })
  return () => {
    stopListening()
    stop?.()
  }
}

function showInBrowser({ title, description }: NotificationText, target?: NotificationNavigateTarget): boolean {
  if (globalThis.Notification?.permission !== 'granted') return false
  const notification = new Notification(title, { body: description })
  notification.addEventListener('click', () => {
    window.focus()
    notification.close()
    if (target !== undefined) followNotification(target)
  })
  // The next user of this browser would find it in the system's list.
  notification.addEventListener(
    'close',
    subscribeAuthChange(() => notification.close()),
  )
  return true
}

/** Shows a notification of the operating system, and returns whether it could. Never rejects. */
export async function showSystemNotification(
  text: NotificationText,
  target?: NotificationNavigateTarget,
  isReminder?: boolean,
): Promise<boolean> {
  const bridge = getDesktopBridge()
  try {
    if (bridge === null) return showInBrowser(text, target)
    const { title, description: body } = text
    return unwrapIpcResultOr(await bridge.notification.show({ title, body, target, isReminder }), false)
  } catch {
    // Some mobile browsers have the constructor but refuse to run it. To the caller, nothing was shown.
    return false
  }
}
