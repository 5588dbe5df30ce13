import { app, type BrowserWindow, Notification } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import type { Core } from '#main/lib/core'
import { createDeferred } from '#shared/async/deferred'
import { withinBudget } from '#shared/async/within-budget'
import { platformChannels } from '#shared/ipc/channels'
import type { SystemNotification } from '#shared/ipc/notification'

/** What macOS refuses it may refuse in silence. */
const SHOW_BUDGET_MS = 1000

export interface NotificationIpcOptions {
  /** Brings the main window to the front, or opens a new one. */
  activateMain(): Promise<BrowserWindow>
  /** Shows where an update can be installed. */
  openUpdateEntry(): void
  /** Whether the user is looking at a window of its own that shows the chat. */
  isChatInFront(sessionId: string): boolean
  /** Brings the chat's own window to the front, if it has one. */
  focusChat(sessionId: string): Promise<boolean>
}

/**
 * Shows notifications on behalf of pages, and takes the user where a click on one leads. Returns a function that takes
 * back all that still stand.
 */
export function registerNotificationIpcHandlers(
  { ipc, log, reporter }: Core,
  options: NotificationIpcOptions,
): () => void {
  // Without a reference a notification may be collected, and its click with it.
  const shown = new Set<Notification>()

  async function open(target: NonNullable<SystemNotification['target']>): Promise<void> {
    // The user is in another program, which focusing a window alone does not replace. It may also focus another window.
    app.focus({ steal: true })
    const hasOwnWindow = target.kind === 'agent-session' && (await options.focusChat(target.sessionId))
    const main = hasOwnWindow ? null : await options.activateMain()
    if (target.kind === 'app-update') options.openUpdateEntry()
    else if (main !== null) sendToWindow(main, platformChannels.notification.navigate, target)
  }

  ipc.createIpcHandler(platformChannels.notification.show, async ({ title, body, target, isReminder }) => {
    const isSeen = !isReminder && target?.kind === 'agent-session' && options.isChatInFront(target.sessionId)
    if (isSeen || !Notification.isSupported()) return false
    const notification = new Notification({ title, body })
    const appearing = createDeferred()
    const fate = createDeferred<boolean>()
    const forget = () => void shown.delete(notification)
    shown.add(notification)
    notification.once('close', ({ reason }) => {
      forget()
      fate.resolve(reason !== 'timedOut')
    })
    notification.once('show', () => appearing.resolve())
    notification.once('failed', (_, reason) => {
      appearing.reject(reason)
      reporter.reportDesktopWarning('system notification delivery failed', {
        kind: 'notification',
        key: ['failed'],
        extra: { reason },
      })
    })
    if (target !== undefined) {
      notification.once('click', () => {
        forget()
        fate.resolve(true)
        open(target).catch((error: unknown) =>
          log.error('desktop', 'Main window could not be created', { error: String(error) }),
        )
      })
    }
    notification.show()
    const { kind } = await withinBudget(appearing.promise, SHOW_BUDGET_MS)
    // A system without a list of notifications takes a reminder away after some seconds, seen or not.
    if (kind === 'completed') return isReminder ? fate.promise : true
    // The page gives the notice itself, and it must not come twice.
    forget()
    notification.close()
    return false
  })

  return () => {
    for (const notification of shown) notification.close()
  }
}
