import {
  getCurrentRecoveryOwner,
  isRecoveryOwnerSettled,
  resolveCurrentRecoveryOwner,
  settleRecoveryOwner,
  subscribeRecoveryOwner,
} from '#renderer/foundation/session/recording-owner'
import { holdPendingUpload } from '#renderer/shell/leave/pending-uploads'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { Off } from '#shared/state/disposables'
import type { RecordingObligationIndex } from '../engine/obligations/obligation-index'
import { getRecordingObligationIndex } from '../engine/obligations/page-obligation-index'
import { getPageVault } from '../engine/page-vault'
import type { RestoreContext } from '../engine/restore-audio-note'
import { recordingSourceStore } from '../engine/source-store'
import type { DiscardContext } from './discard-entry'
import type { RecoveryEntry } from './recovery-entry'

/** What the recovery needs of its page. */
export interface RecoveryHost extends DiscardContext {
  readonly index: Pick<RecordingObligationIndex, 'syncAfterVaultCommit' | 'subscribe'>
  readonly owners: {
    get(): RecordingOwner | null
    subscribe(listener: () => void): Off
    /** Null when nobody is signed in. Rejects while the account cannot be found out. */
    resolve(): Promise<RecordingOwner | null>
  }
  /** Returns the note's id. */
  restoreAsNote(entry: RecoveryEntry): Promise<string>
}

async function resolveOwner(): Promise<RecordingOwner | null> {
  const owner = getCurrentRecoveryOwner() ?? (await resolveCurrentRecoveryOwner())
  if (owner !== null) return owner
  await settleRecoveryOwner()
  if (!isRecoveryOwnerSettled()) throw new Error('The signed-in account is not known yet')
  return getCurrentRecoveryOwner()
}

/** Goes on when the user turns to another section, and ends with the session. */
export async function restoreAsNote(entry: RecoveryEntry): Promise<string> {
  const session = new AbortController()
  const { signal } = session
  const release = holdPendingUpload()
  // A hold that outlives the session would ask the next user about this upload.
  signal.addEventListener('abort', release)
  const stopWatching = subscribeRecoveryOwner(() => session.abort())
  try {
    // The code for uploads and notes loads when it is first wanted.
    const [{ restoreAudioNote }, { createAudioTranscoder }, { openBackendCloud }] = await Promise.all([
      import('../engine/restore-audio-note'),
      import('../engine/store/transcode-audio'),
      import('../engine/publication/backend-cloud'),
    ])
    const { vault } = getPageVault()
    const transcode = createAudioTranscoder(vault)
    const context: RestoreContext = {
      vault,
      cloud: openBackendCloud(vault, entry.owner, signal),
      transcodeAudio: (request) => transcode({ ...request, signal }),
    }
    return await restoreAudioNote(context, entry, Math.floor(entry.durationMs ?? 0))
  } finally {
    stopWatching()
    release()
  }
}

export function createPageRecoveryHost(): RecoveryHost {
  return {
    ...getPageVault(),
    index: getRecordingObligationIndex(),
    owners: { get: getCurrentRecoveryOwner, subscribe: subscribeRecoveryOwner, resolve: resolveOwner },
    listHeldRecordings: (owner) => recordingSourceStore.getSnapshot()?.host.listLocalRecordings(owner) ?? [],
    restoreAsNote,
  }
}
