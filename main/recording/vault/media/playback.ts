import { randomBytes } from 'node:crypto'
import { APP_PROTOCOL, RECORDING_MEDIA_HOST } from '#shared/identity/app-protocol'
import type { PlaybackMediaInfo, PlaybackRequest } from '#shared/ipc/recording-vault'
import { VaultError, type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { toVaultResult } from '../disk/fs-errors'
import type { VaultDisk } from '../disk/vault-disk'
import type { LockBroker } from '../lock-broker'
import type { VaultCaller } from '../vault-ipc-binder'
import { readSliceFromMedia, resolveOwnedMediaSource } from './media-source'

export const MEDIA_URL_PREFIX = `${APP_PROTOCOL}://${RECORDING_MEDIA_HOST}/`

export interface PlaybackMedium {
  readonly mimeType: string
  readonly byteLength: number
  /** Fails once the token has ended, also for a response that is already streaming. */
  readSlice(start: number, end: number): Promise<VaultResult<Uint8Array>>
}

interface PlaybackEntry extends PlaybackMedium {
  readonly recordingId: string
  readonly holderId: string
  end(code: 'not-found' | 'aborted'): void
}

export type Playback = ReturnType<typeof createPlayback>

/** Hands out unguessable media URLs. One ends when its page releases it or goes, or its recording starts capturing. */
export function createPlayback(disk: VaultDisk, locks: LockBroker) {
  const entries = new Map<string, PlaybackEntry>()

  function assertNotCapturing(recordingId: string): void {
    if (locks.isCapturing(recordingId)) throw new VaultError('lock-conflict')
  }

  async function open(caller: VaultCaller, request: PlaybackRequest): Promise<PlaybackMediaInfo> {
    const { recordingId, kind } = request
    await disk.ready()
    assertNotCapturing(recordingId)
    const source = await resolveOwnedMediaSource(disk, request)
    if (caller.isGone()) throw new VaultError('aborted')
    assertNotCapturing(recordingId)

    const { mimeType, byteLength } = source
    const token = randomBytes(32).toString('hex')
    let endCode: 'not-found' | 'aborted' | null = null
    entries.set(token, {
      recordingId,
      holderId: caller.holderId,
      mimeType,
      byteLength,
      readSlice: async (start, end) =>
        endCode === null ? toVaultResult(() => readSliceFromMedia(disk, source, start, end)) : vaultErr(endCode),
      end(code) {
        endCode = code
        entries.delete(token)
      },
    })
    return { token, recordingId, kind, mimeType, byteLength, url: MEDIA_URL_PREFIX + token }
  }

  function revoke(matches: (entry: PlaybackEntry) => boolean): void {
    for (const entry of entries.values()) if (matches(entry)) entry.end('aborted')
  }

  locks.onCaptureAcquired((recordingId) => revoke((entry) => entry.recordingId === recordingId))

  return {
    open: (caller: VaultCaller, request: PlaybackRequest) => toVaultResult(() => open(caller, request)),
    release(token: string, holderId: string): VaultResult {
      const entry = entries.get(token)
      if (entry !== undefined && entry.holderId !== holderId) return vaultErr('ownership-mismatch')
      entry?.end('not-found')
      return vaultOk()
    },
    resolvePlaybackToken: (token: string): PlaybackMedium | undefined => entries.get(token),
    revokeForHolder: (holderId: string) => revoke((entry) => entry.holderId === holderId),
    clearAll: () => revoke(() => true),
  }
}
