/*
 * Connects the capture and cancel channels to captureImage. A capture is registered as a job of
 * the page that asked, runs with that job's signal, and is released when it settles. The signal
 * fires on a cancel from the same page, on the loss of the page, or on quit.
 */
import { tmpdir } from 'node:os'
import type { BrowserWindow, WebContents } from 'electron'
import type { Core } from '#main/lib/core'
import { platformChannels } from '#shared/ipc/channels'
import { InvalidArgumentsError } from '#shared/ipc/contract'
import type { IpcError } from '#shared/ipc/reply'
import { createOwnerRegistry } from '../owner-registry'
import { captureImage } from './capture-image'

const CAMERA_HELPER = 'TessaLoom Camera.app/Contents/MacOS/macos-continuity-camera'

/** What goes wrong with the camera is an outcome. A request fails only for its arguments or its sender. */
function describeFailure(cause: unknown): IpcError {
  return cause instanceof InvalidArgumentsError
    ? { code: 'VALIDATION_ERROR', message: 'Invalid image import request', retryable: false }
    : { code: 'PERMISSION_DENIED', message: 'Untrusted image import request', retryable: false }
}

export function registerImageImport(core: Core, getWindows: () => readonly BrowserWindow[]): void {
  const channels = platformChannels.imageImport
  const jobs = createOwnerRegistry({ appOrigins: core.pageOrigins, getWindows, singleJobPerOwner: true })
  const ipc = core.ipc.withErrorCodes(describeFailure)

  // Asking for the window also starts the watch on the page, so a job registered with this id ends
  // when the page goes away.
  function ownerIdOf(page: WebContents): number {
    if (jobs.ownerWindow(page) === null) throw new Error('The page has no window')
    return page.id
  }

  ipc.createSenderIpcHandler(channels.capture, async (page, { taskId, labels }) => {
    const signal = jobs.register(taskId, ownerIdOf(page))
    // The task id is in use, or the page already has a capture running.
    if (signal === null) return { kind: 'failed' }
    // There are no helpers on other systems than macOS.
    const executable = core.helpers.resolveDarwinHelperBinaryPath(CAMERA_HELPER)
    // The release waits for the helper to close and the folder to be removed. Until then the page
    // cannot start another capture, even after a cancel.
    return captureImage({ executable, tempFolder: tmpdir(), labels, signal }).finally(() => jobs.release(taskId))
  })
  ipc.createSenderIpcHandler(channels.cancel, (page, taskId) => {
    const ownerId = ownerIdOf(page)
    // The owner id keeps a page from ending another page's job.
    if (typeof taskId === 'string') jobs.abort(taskId, ownerId)
  })
  core.onQuit({ finalize: jobs.abortAll })
}
