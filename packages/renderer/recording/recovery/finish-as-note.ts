import { getCurrentRecoveryOwner } from '#renderer/foundation/session/recording-owner'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'
import type { LocalRecordingPageState } from '../engine/page/page-state'
import { getPageVault } from '../engine/page-vault'
import { waitForSnapshot } from '../engine/phase-rules'
import { endUserEntry } from '../finish/user-entry'
import { inspectRecoveryDirectory } from './inspect-directory'
import { restoreAsNote } from './page-recovery-host'

const isFailing = ({ failure, publicationIssue }: LocalRecordingSnapshot) =>
  failure !== null || publicationIssue !== null

const isDecided = (snapshot: LocalRecordingSnapshot) =>
  snapshot.publication !== null || snapshot.publicationProgress?.state === 'waiting-for-network' || isFailing(snapshot)

/** Returns false when the recording had failed before and fails again: the first time, its page shows what helps. */
async function finishLeftBehind(recording: LocalRecordingHandle): Promise<boolean> {
  // The user has gone on with it since, and come back to this address in the history.
  if (recording.getSnapshot().phase === 'recording') return true
  const hasFailedBefore = isFailing(recording.getSnapshot())
  // The page may open with the caret in a new memo.
  endUserEntry()
  await recording.stop()
  if (!hasFailedBefore) return true
  recording.retrySync()
  const decided = await new Promise<LocalRecordingSnapshot>((resolve) => {
    waitForSnapshot(recording, isDecided, resolve)
  })
  return !isFailing(decided)
}

/**
 * Makes the recording that the page was to open into a note, with all that it holds. Its page shows how that goes. Where
 * it cannot be done, the audio alone becomes a note, whose id is returned.
 */
export async function finishAsNote(state: LocalRecordingPageState, recordingId: string): Promise<string | null> {
  if (state.kind === 'ready') {
    if (state.recording?.id !== recordingId || (await finishLeftBehind(state.recording))) return null
  } else if (state.kind !== 'blocked' || state.reason === 'in-use') {
    // Another window that has the recording can finish it.
    return null
  }
  const owner = getCurrentRecoveryOwner()
  if (owner === null) return null
  const found = await inspectRecoveryDirectory(getPageVault().vault, recordingId, owner)
  return found.kind === 'entry' ? restoreAsNote(found.entry) : null
}
