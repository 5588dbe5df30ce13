import { z } from 'zod'
import { LEASE_KINDS, type VaultLease, type VaultLockEvent } from '../recording-domain/storage/lock-table'
import { OBLIGATION_PHASES, type ObligationUpdateResult } from '../recording-domain/storage/obligation-update'
import type { PcmChannels, PcmGeometry } from '../recording-domain/storage/pcm-geometry'
import type { PcmFileStatus } from '../recording-domain/storage/pcm-header'
import { VAULT_ERROR_CODES, type VaultResult } from '../recording-domain/storage/vault-result'
import { request } from './contract'
import {
  ALLOWED_RECORDING_UPLOAD_HEADERS,
  MAX_IPC_ASSET_BYTES,
  recordingVaultMediaChannels as media,
  recordingVaultPortsChannels as ports,
  recordingVaultChannels as storage,
} from './recording-vault-channels'

export type VaultBytes = Uint8Array<ArrayBuffer>

export interface FreeSpaceReport {
  /** Null where the platform cannot tell, which never blocks a recording. */
  readonly availableBytes: number | null
  readonly sufficient: boolean
  readonly minRequiredBytes: number
}

export interface VaultDiscardRequest {
  readonly requestId: string
  readonly recordingId: string
}

export interface DiscardOutcome {
  /** "direct": the core removed the recording. "forwarded": the window that writes it did. */
  readonly mode: 'direct' | 'forwarded'
}

export interface PlaybackMediaInfo {
  readonly token: string
  readonly recordingId: string
  readonly kind: MediaKind
  readonly mimeType: string
  readonly byteLength: number
  readonly url: string
}

export type ExportOutcome =
  { readonly status: 'exported'; readonly byteLength: number } | { readonly status: 'cancelled' }

export type StreamUploadResult =
  | { readonly kind: 'http'; readonly status: number; readonly body: string }
  | { readonly kind: 'auth-mismatch' | 'aborted' | 'network-error' }

export type StreamUploadProgressEvent =
  | { readonly uploadId: string; readonly kind: 'started' }
  | { readonly uploadId: string; readonly kind: 'progress'; readonly progress: number }

export interface PcmPortGrant {
  readonly grantId: string
  readonly recordingId: string
  readonly channels: PcmChannels
  /** The short last frame of a resumed recording. */
  readonly resumeTailFrame: VaultBytes | null
}

export interface TranscodePortGrant {
  readonly grantId: string
  readonly sessionId: string
  readonly recordingId: string
  readonly channels: PcmChannels
  readonly pcmByteLength: number
}

// These schemas only bound what enters the core. The vault applies its stricter rules for ids and keys afterwards.
const id = z.string().min(1).max(256)
const count = z.int().nonnegative()
const jsonText = z.string().max(16 * 1024 * 1024)
const assetBytes = z.custom<Uint8Array>((value) => value instanceof Uint8Array && value.length <= MAX_IPC_ASSET_BYTES)
const owner = z.object({ account: id, environment: id })
const channels = z.literal([1, 2])

const rootMetaKey = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('owner'), environment: id, credHash: id }),
  z.object({ kind: z.literal('obligations') }),
])
const metaKey = z.discriminatedUnion('kind', [
  z.object({ kind: z.enum(['manifest', 'manifest-unread', 'audio-backup', 'audio-export']) }),
  z.object({ kind: z.literal('restored-receipt'), target: z.enum(['audio', 'backup']) }),
])
const pcmHeaderInput = z.object({
  recordingId: id,
  channels,
  createdAtMs: count,
  owner,
  target: z.object({ noteId: id, memoId: id }).optional(),
})

const obligationEntry = z.object({ noteId: id.nullable(), overlay: z.boolean(), startup: z.boolean() })
const obligationUpdate = z.union([
  z.object({
    kind: z.literal('entry').optional(),
    ownerKey: id,
    recordingId: id,
    phase: z.enum(OBLIGATION_PHASES),
    desired: obligationEntry.nullable(),
  }),
  z.object({
    kind: z.literal('reconcile'),
    expectedEpoch: count,
    expectedRevision: count,
    owners: z.record(id, z.record(id, obligationEntry)),
    preservedRecordingIds: z.array(id).optional(),
  }),
])
const discardReply = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true), value: z.void().optional() }),
  z.object({ ok: z.literal(false), code: z.enum(VAULT_ERROR_CODES) }),
])

const openPlaybackRequestSchema = z.object({
  recordingId: id,
  kind: z.enum(['pcm-as-wav', 'm4a']),
  owner,
  pinnedPayloadBytes: count.optional(),
})
const exportAudioRequestSchema = openPlaybackRequestSchema.extend({
  exportId: id,
  suggestedFileName: z.string().max(512),
  /** Allows a WAV of pinned length while the recording is being captured. */
  allowActiveCapture: z.boolean().optional(),
})
const streamUploadRequestSchema = z.object({
  uploadId: id,
  source: z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('recording-m4a'), recordingId: id }),
    z.object({ kind: z.literal('ephemeral-restore'), recordingId: id, restoreId: id }),
  ]),
  owner,
  noteId: z.string().max(256),
  fileId: z.string().max(256),
  expectedByteLength: z.int().positive(),
  /** What the page believes to be current. The core sends only its own token, and only to its own backend. */
  token: z.string().min(1).max(16_384),
  apiBaseUrl: z.url().max(2048),
  headers: z.partialRecord(
    z.enum(ALLOWED_RECORDING_UPLOAD_HEADERS),
    z
      .string()
      .max(1024)
      .regex(/^[^\r\n]*$/),
  ),
})

const pcmPortOptions = z.object({ channels, resume: z.object({ totalFrames: count, tailBytes: count }).optional() })
const transcodeOptions = z.object({
  recordingId: id,
  destination: z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('recording-m4a') }),
    z.object({ kind: z.literal('ephemeral-restore'), restoreId: id }),
  ]),
  maxPcmBytes: count.optional(),
})

export type PlaybackRequest = z.output<typeof openPlaybackRequestSchema>
export type MediaKind = PlaybackRequest['kind']
export type ExportAudioRequest = z.output<typeof exportAudioRequestSchema>
export type StreamUploadRequest = z.output<typeof streamUploadRequestSchema>
export type DiscardReply = z.output<typeof discardReply>
export type PcmPortOptions = z.output<typeof pcmPortOptions>
export type TranscodeOptions = z.output<typeof transcodeOptions>

/** Vault requests reply with a `VaultResult`. Replies come from the core and are not checked again. */
const result = <Value = void>() => z.custom<VaultResult<Value>>()

export const recordingVaultRequests = {
  [storage.readRootMeta]: request({ args: [rootMetaKey], reply: result<string | null>() }),
  [storage.writeRootMeta]: request({ args: [rootMetaKey, jsonText], reply: result() }),
  [storage.deleteRootMeta]: request({ args: [rootMetaKey], reply: result() }),
  [storage.updateObligation]: request({ args: [obligationUpdate], reply: result<ObligationUpdateResult>() }),
  [storage.readMeta]: request({ args: [id, metaKey], reply: result<string | null>() }),
  [storage.writeMeta]: request({ args: [id, metaKey, jsonText], reply: result() }),
  /** Returns the text that is stored now: the earlier one if there was one. */
  [storage.ensureMeta]: request({ args: [id, metaKey, jsonText], reply: result<string>() }),
  [storage.deleteMeta]: request({ args: [id, metaKey], reply: result() }),
  [storage.listRecordings]: request({ args: [], reply: result<string[]>() }),
  [storage.removeRecording]: request({ args: [id], reply: result() }),
  [storage.initPcm]: request({ args: [pcmHeaderInput], reply: result() }),
  [storage.statPcm]: request({ args: [id], reply: result<PcmFileStatus | null>() }),
  [storage.repairPcmTail]: request({ args: [id], reply: result<PcmGeometry>() }),
  [storage.readPcmRange]: request({ args: [id, count, count], reply: result<VaultBytes>() }),
  [storage.deletePcm]: request({ args: [id], reply: result() }),
  [storage.listAssets]: request({ args: [id], reply: result<string[]>() }),
  [storage.writeAsset]: request({ args: [id, id, assetBytes], reply: result() }),
  [storage.beginAssetWrite]: request({ args: [id, id], reply: result<{ readonly uploadId: string }>() }),
  [storage.writeAssetChunk]: request({ args: [id, count, assetBytes], reply: result() }),
  [storage.commitAssetWrite]: request({ args: [id, count], reply: result() }),
  [storage.abortAssetWrite]: request({ args: [id], reply: result() }),
  [storage.readAsset]: request({ args: [id, id], reply: result<VaultBytes | null>() }),
  [storage.deleteAsset]: request({ args: [id, id], reply: result() }),
  [storage.statM4a]: request({ args: [id], reply: result<{ readonly byteLength: number } | null>() }),
  [storage.readM4aRange]: request({ args: [id, count, count], reply: result<VaultBytes>() }),
  [storage.deleteM4a]: request({ args: [id], reply: result() }),
  [storage.acquireLock]: request({ args: [z.enum(LEASE_KINDS), id], reply: result<VaultLease>() }),
  [storage.releaseLock]: request({ args: [id], reply: result() }),
  [storage.getActiveCapturingIds]: request({ args: [], reply: result<string[]>() }),
  [storage.hasActiveBackupReaders]: request({ args: [id], reply: result<boolean>() }),
  [storage.requestDiscard]: request({ args: [id], reply: result<DiscardOutcome>() }),
  [storage.replyDiscard]: request({ args: [id, discardReply], reply: result() }),
  [storage.checkFreeSpace]: request({ args: [], reply: result<FreeSpaceReport>() }),
  [storage.probeStorage]: request({
    args: [],
    reply: result<{ readonly available: boolean; readonly backend: 'posix' }>(),
  }),

  [media.openPlaybackMedia]: request({ args: [openPlaybackRequestSchema], reply: result<PlaybackMediaInfo>() }),
  [media.releasePlaybackMedia]: request({ args: [z.string().regex(/^[0-9a-f]{64}$/)], reply: result() }),
  [media.exportAudioToDisk]: request({ args: [exportAudioRequestSchema], reply: result<ExportOutcome>() }),
  [media.cancelExportAudio]: request({ args: [id], reply: result() }),
  [media.streamUploadAttempt]: request({ args: [streamUploadRequestSchema], reply: result<StreamUploadResult>() }),
  [media.abortStreamUpload]: request({ args: [id], reply: result() }),
  [media.openRecordingsDirectory]: request({ args: [], reply: result() }),

  [ports.openPcmPort]: request({ args: [id, pcmPortOptions], reply: result<PcmPortGrant>() }),
  [ports.openTranscodePort]: request({ args: [transcodeOptions], reply: result<TranscodePortGrant>() }),
  [ports.confirmPortGrant]: request({ args: [id], reply: result() }),
  [ports.readTranscodeOutputRange]: request({ args: [id, count, count], reply: result<VaultBytes>() }),
  [ports.cleanupTranscodeOutput]: request({ args: [id], reply: result() }),
}

export interface RecordingVaultPushes {
  [storage.lockEvent]: VaultLockEvent
  [storage.discardRequest]: VaultDiscardRequest
  [media.streamUploadProgress]: StreamUploadProgressEvent
}
