import { subscribeAuthChange } from '#renderer/foundation/session/session'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import type { ContentLeaveRequest } from '#shared/ipc/content-windows'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { leaveRegistry } from './leave-registry'
import { hasPendingUploads, reportPendingUploads } from './pending-uploads'

/** Holding the unload shows no browser dialog: the core runs the leave protocol, and overrules us once it has passed. */
function holdUnloadWhileBusy(): void {
  let isFollowingOutsideLink = false
  // A link to another site fires "beforeunload" within the same task, but the core hands it to the browser and the page stays.
  window.navigation.addEventListener('navigate', ({ destination }) => {
    const { protocol, host } = new URL(destination.url)
    isFollowingOutsideLink = protocol !== location.protocol || host !== location.host
    setTimeout(() => {
      isFollowingOutsideLink = false
    })
  })
  window.addEventListener('beforeunload', (event) => {
    if (!isFollowingOutsideLink && (leaveRegistry.holdsWork() || hasPendingUploads())) event.preventDefault()
  })
}

/** Makes this page take part in the leave protocol for the rest of its life. */
export function answerLeaveRequests({ contentWindows }: DesktopBridge): void {
  async function answer(request: ContentLeaveRequest): Promise<void> {
    const allowed = await leaveRegistry.handleContentLeaveRequest(request).catch((error: unknown) => {
      reportRendererError(error, 'unknown', { scope: 'content-leave' })
      return false
    })
    if (request.action !== 'resume') await contentWindows.reply(request.requestId, allowed)
  }

  contentWindows.onRequest((request) => void answer(request))
  // The core sends no "resume" after a sign-in or sign-out, and this page lives on.
  subscribeAuthChange(leaveRegistry.endLeave)
  holdUnloadWhileBusy()
  // After a reload the core still has the flag of the previous document.
  reportPendingUploads()
}
