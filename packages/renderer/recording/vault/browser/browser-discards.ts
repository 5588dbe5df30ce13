import { toVaultResult } from '#renderer/foundation/recording-storage/opfs-errors'
import { createDeferred, type Deferred } from '#shared/async/deferred'
import type { DiscardOutcome } from '#shared/ipc/recording-vault'
import { findRecordingOwner, type MediaFiles } from '#shared/recording-domain/storage/media-plan'
import { VaultError, type VaultResult, vaultOk } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../vault-client'
import type { BrowserLocks } from './browser-locks'
import { requestSameOriginDiscard, serveSameOriginDiscardRequests } from './same-origin-discard'

export interface BrowserDiscardOptions {
  readonly files: MediaFiles
  readonly locks: Pick<BrowserLocks, 'isCapturing' | 'isOwnWriter' | 'acquireWriter'>
  removeRecording(recordingId: string): Promise<void>
}

/** Discards a recording, through the tab that writes it if there is one. */
export function createBrowserDiscards({
  files,
  locks,
  removeRecording,
}: BrowserDiscardOptions): Pick<RecordingVaultClient, 'requestDiscard' | 'onDiscardRequest' | 'replyDiscard'> {
  const replies = new Map<string, Deferred<VaultResult>>()

  async function discard(recordingId: string): Promise<DiscardOutcome> {
    if (await locks.isCapturing(recordingId)) throw new VaultError('lock-conflict')
    const lease = await locks.acquireWriter(recordingId)
    if (lease.ok) {
      await removeRecording(recordingId).finally(lease.value.release)
      return { mode: 'direct' }
    }
    if (lease.code !== 'lock-conflict') throw new VaultError(lease.code)
    const owner = await findRecordingOwner(files, recordingId)
    const isDone = owner !== null && (await requestSameOriginDiscard({ recordingId, owner, rescueId: null }))
    if (!isDone) throw new VaultError('aborted')
    return { mode: 'forwarded' }
  }

  return {
    requestDiscard: (recordingId) => toVaultResult(() => discard(recordingId)),

    onDiscardRequest: (listener) =>
      serveSameOriginDiscardRequests(async ({ recordingId }) => {
        if (!(await locks.isOwnWriter(recordingId))) return 'ignored'
        const requestId = crypto.randomUUID()
        const reply = createDeferred<VaultResult>()
        replies.set(requestId, reply)
        listener({ requestId, recordingId })
        return (await reply.promise).ok ? 'completed' : 'failed'
      }),

    async replyDiscard(requestId, result) {
      replies.get(requestId)?.resolve(result.ok ? vaultOk() : result)
      replies.delete(requestId)
      return vaultOk()
    },
  }
}
