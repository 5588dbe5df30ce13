import { setSignOutCheck } from '#renderer/foundation/platform/browser-session/browser-auth'
import { createRandomId } from '#renderer/foundation/platform/client-id'
import { subscribeAuthChange } from '#renderer/foundation/session/session'
import type { ContentLeaveRequest } from '#shared/ipc/content-windows'
import { leaveRegistry } from './leave-registry'
import { hasPendingUploads } from './pending-uploads'

/** Runs the leave protocol within this page, as the core does for its windows. */
async function confirmSignOut(): Promise<boolean> {
  const operationId = createRandomId()
  const ask = (action: ContentLeaveRequest['action']) =>
    leaveRegistry.handleContentLeaveRequest({ operationId, requestId: operationId, action })
  const isAllowed = (await ask('prepare')) && (await ask('release'))
  if (!isAllowed) leaveRegistry.endLeave()
  return isAllowed
}

/** Guards unsaved work in a browser, where no core does. For the tab's own end the browser has a question of its own. */
export function startBrowserLeave(): void {
  window.addEventListener('beforeunload', (event) => {
    if (leaveRegistry.holdsWork() || hasPendingUploads()) event.preventDefault()
  })
  setSignOutCheck(confirmSignOut)
  subscribeAuthChange(leaveRegistry.endLeave)
}
