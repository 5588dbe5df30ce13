import { runWhenIdle } from '#renderer/foundation/browser/run-when-idle'
import { setSignOutCheck } from '#renderer/foundation/platform/browser-session/browser-auth'
import { createRandomId } from '#renderer/foundation/platform/client-id'
import { subscribeAuthChange } from '#renderer/foundation/session/session'
import type { ContentLeaveRequest } from '#shared/ipc/content-windows'
import { preloadLeavePrompts } from './leave-prompt-host'
import { leaveRegistry } from './leave-registry'
import { joinOtherTabs } from './other-tabs'
import { hasPendingUploads } from './pending-uploads'

/** Runs the leave protocol in all tabs, as the core does for its windows. */
async function confirmSignOut(askOtherTabs: ReturnType<typeof joinOtherTabs>): Promise<boolean> {
  const operationId = createRandomId()
  const ask = async (action: ContentLeaveRequest['action']) =>
    (await askOtherTabs({ operationId, action })) &&
    (await leaveRegistry.handleContentLeaveRequest({ operationId, requestId: operationId, action }))
  const isAllowed = (await ask('prepare')) && (await ask('release'))
  if (!isAllowed) {
    void askOtherTabs({ operationId, action: 'resume' })
    leaveRegistry.endLeave()
  }
  return isAllowed
}

/** Guards unsaved work in a browser, where no core does. For the tab's own end the browser has a question of its own. */
export function startBrowserLeave(): void {
  window.addEventListener('beforeunload', (event) => {
    if (leaveRegistry.holdsWork() || hasPendingUploads()) event.preventDefault()
  })
  const askOtherTabs = joinOtherTabs()
  setSignOutCheck(() => confirmSignOut(askOtherTabs))
  runWhenIdle(() => void preloadLeavePrompts())
  subscribeAuthChange(leaveRegistry.endLeave)
}
