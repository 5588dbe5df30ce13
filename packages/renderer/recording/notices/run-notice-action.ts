import { getAppDownloadUrl } from '#renderer/foundation/browser/app-download'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { noticeStillDenied, noticeStillFailing } from '#renderer/messages/recording-notices'
import { grantPermission, readMicrophoneReading, recheckPermission } from '#renderer/permission/permission-client'
import { assertNever } from '#shared/state/assert-never'
import { retryLocalContent } from '../content/retry-local-content'
import { catchEarlyTitle, endStart } from '../early-title'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getLocalRecordingPage, getRecordingSession } from '../engine/session-host'
import type { NoticeActionKind } from './notice-catalogue'

export interface NoticeActionContext {
  readonly recording: LocalRecordingHandle | null
  exportBackup(): unknown
  onOpenMicMenu(): void
  onRequestAbandon(): void
  onCollapse?(): void
  /** The action changed nothing. The notice says so itself, because a toast would cover its buttons. */
  onRefused(text: string): void
}

async function recheckMicrophone({ onRefused }: NoticeActionContext): Promise<boolean> {
  await recheckPermission('microphone')
  const isRefused = ['denied', 'restricted'].includes(await readMicrophoneReading())
  if (isRefused) onRefused(noticeStillDenied())
  return !isRefused
}

async function retryStart(recording: LocalRecordingHandle | null): Promise<void> {
  if (recording?.getSnapshot().phase === 'paused') return recording.resume()
  if (recording) return recording.retryStart()
  await getLocalRecordingPage().prepare()
  await getLocalRecordingPage().start()
}

function resume(recording: LocalRecordingHandle | null): void {
  if (recording?.getSnapshot().phase !== 'recording') {
    recording?.resume()
    return
  }
  // Only the microphone is missing. Choosing it again reopens it.
  const session = getRecordingSession()
  session.dispatch({ type: 'select-microphone-device', deviceId: session.getSnapshot().sources.microphone.deviceId })
}

async function retrySave({ recording, onRefused }: NoticeActionContext): Promise<void> {
  await recording?.retrySave().catch(async () => {
    await retryLocalContent(recording)
    onRefused(noticeStillFailing())
  })
}

async function retryStorage(recording: LocalRecordingHandle | null): Promise<void> {
  if (recording === null) await getLocalRecordingPage().prepare()
  else if (recording.getSnapshot().confirmedSampleCount === 0) recording.retryStart()
  else recording.resume()
}

/** The interrupted recording is finished first, since an account has only one that can go on. */
async function startNew({ recording, onRefused }: NoticeActionContext): Promise<void> {
  catchEarlyTitle()
  if ((await recording?.stop())?.kind === 'blocked') onRefused(noticeStillFailing())
  else await getLocalRecordingPage().start()
  await endStart()
}

async function cancelUnstarted({ recording, onRequestAbandon }: NoticeActionContext): Promise<void> {
  if (recording === null) getRecordingSession().dispatch({ type: 'dismiss-error' })
  // There is no audio yet, but the user may have written something.
  else if (recording.getSnapshot().content.revision > 0) onRequestAbandon()
  else await recording.abandon()
}

/** A failure of the recording shows as its next notice. Anything else rejects. */
export async function runNoticeAction(kind: NoticeActionKind, context: NoticeActionContext): Promise<unknown> {
  const { recording } = context
  switch (kind) {
    case 'get-app':
      return openWebLink(getAppDownloadUrl() ?? '')
    case 'grant-mic-permission':
      return grantPermission('microphone')
    case 'recheck-mic-and-start':
      return (await recheckMicrophone(context)) && retryStart(recording)
    case 'recheck-mic-and-resume':
      return (await recheckMicrophone(context)) && resume(recording)
    case 'cancel-unstarted':
      return cancelUnstarted(context)
    case 'retry-start':
      return retryStart(recording)
    case 'retry-resume':
      return resume(recording)
    case 'export-backup':
      return context.exportBackup()
    // A save also completes a stop that was blocked. Otherwise the user can resume afterwards.
    case 'retry-custody-seal':
    case 'retry-custody-flush':
      return retrySave(context)
    case 'retry-prepare-storage':
    case 'recheck-in-use':
      return retryStorage(recording)
    case 'select-mic':
      return context.onOpenMicMenu()
    case 'dismiss':
      return context.onCollapse?.()
    case 'stop-recording':
      return recording?.stop()
    case 'start-new':
      return startNew(context)
    case 'retry-sync':
      return recording?.retrySync()
    case 'abandon-confirm':
      return context.onRequestAbandon()
    default:
      return assertNever(kind)
  }
}
