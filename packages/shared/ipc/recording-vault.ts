import { z } from 'zod'
import { LEASE_KINDS, type VaultLease, type VaultLockEvent } from '../recording-domain/storage/lock-table'
import { OBLIGATION_PHASES, type ObligationUpdateResult } from '../recording-domain/storage/obligation-update'
import type { PcmChannels, PcmGeometry } from '../recording-domain/storage/pcm-geometry'
import type { PcmFileStatus } from '../recording-domain/storage/pcm-header'
import { VAULT_ERROR_CODES, type VaultResult } from '../recording-domain/storage/vault-result'
import { message } from './contract'
import {
  ALLOWED_RECORDING_UPLOAD_HEADERS,
  MAX_IPC_ASSET_BYTES,
  type recordingVaultChannels,
  type recordingVaultMediaChannels,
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
  z.object({ kind: z.enum(['manifest', 'audio-backup', 'audio-export']) }),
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

const storageArgs = {
  readRootMeta: message([rootMetaKey]),
  writeRootMeta: message([rootMetaKey, jsonText]),
  deleteRootMeta: message([rootMetaKey]),
  updateObligation: message([obligationUpdate]),
  readMeta: message([id, metaKey]),
  writeMeta: message([id, metaKey, jsonText]),
  ensureMeta: message([id, metaKey, jsonText]),
  deleteMeta: message([id, metaKey]),
  listRecordings: message([]),
  removeRecording: message([id]),
  initPcm: message([pcmHeaderInput]),
  statPcm: message([id]),
  repairPcmTail: message([id]),
  readPcmRange: message([id, count, count]),
  deletePcm: message([id]),
  listAssets: message([id]),
  writeAsset: message([id, id, assetBytes]),
  beginAssetWrite: message([id, id]),
  writeAssetChunk: message([id, count, assetBytes]),
  commitAssetWrite: message([id, count]),
  abortAssetWrite: message([id]),
  readAsset: message([id, id]),
  deleteAsset: message([id, id]),
  statM4a: message([id]),
  readM4aRange: message([id, count, count]),
  deleteM4a: message([id]),
  acquireLock: message([z.enum(LEASE_KINDS), id]),
  releaseLock: message([id]),
  getActiveCapturingIds: message([]),
  hasActiveBackupReaders: message([id]),
  requestDiscard: message([id]),
  replyDiscard: message([id, discardReply]),
  checkFreeSpace: message([]),
  probeStorage: message([]),
}

const mediaArgs = {
  openPlaybackMedia: message([openPlaybackRequestSchema]),
  releasePlaybackMedia: message([z.string().regex(/^[0-9a-f]{64}$/)]),
  exportAudioToDisk: message([exportAudioRequestSchema]),
  cancelExportAudio: message([id]),
  streamUploadAttempt: message([streamUploadRequestSchema]),
  abortStreamUpload: message([id]),
  openRecordingsDirectory: message([]),
}

const portArgs = {
  openPcmPort: message([id, pcmPortOptions]),
  openTranscodePort: message([transcodeOptions]),
  confirmPortGrant: message([id]),
  readTranscodeOutputRange: message([id, count, count]),
  cleanupTranscodeOutput: message([id]),
}

/**
 * The arguments of every vault request, by operation. These requests reply with a bare `VaultResult` instead of the
 * usual envelope, and the core loads this table with the vault, on first use.
 */
export const vaultRequestArgs = { ...storageArgs, ...mediaArgs, ...portArgs }

/** The value of a successful reply. Operations that are not listed have none. */
interface VaultReplyValues {
  readRootMeta: string | null
  updateObligation: ObligationUpdateResult
  readMeta: string | null
  /** The text that is stored now: the earlier one if there was one. */
  ensureMeta: string
  listRecordings: string[]
  statPcm: PcmFileStatus | null
  repairPcmTail: PcmGeometry
  readPcmRange: VaultBytes
  listAssets: string[]
  beginAssetWrite: { readonly uploadId: string }
  readAsset: VaultBytes | null
  statM4a: { readonly byteLength: number } | null
  readM4aRange: VaultBytes
  acquireLock: VaultLease
  getActiveCapturingIds: string[]
  hasActiveBackupReaders: boolean
  requestDiscard: DiscardOutcome
  checkFreeSpace: FreeSpaceReport
  probeStorage: { readonly available: boolean; readonly backend: 'posix' }
  openPlaybackMedia: PlaybackMediaInfo
  exportAudioToDisk: ExportOutcome
  streamUploadAttempt: StreamUploadResult
  openPcmPort: PcmPortGrant
  openTranscodePort: TranscodePortGrant
  readTranscodeOutputRange: VaultBytes
}

export type VaultOperation = keyof typeof vaultRequestArgs
export type VaultStorageOperation = keyof typeof storageArgs
export type VaultMediaOperation = keyof typeof mediaArgs
export type VaultPortOperation = keyof typeof portArgs

export type VaultArgs<Operation extends VaultOperation> = z.output<(typeof vaultRequestArgs)[Operation]>
export type VaultReply<Operation extends VaultOperation> = Operation extends keyof VaultReplyValues
  ? VaultResult<VaultReplyValues[Operation]>
  : VaultResult

type VaultMethods<Operations extends VaultOperation> = {
  readonly [Operation in Operations]: (...args: VaultArgs<Operation>) => Promise<VaultReply<Operation>>
}

export type RecordingVaultBridge = VaultMethods<VaultStorageOperation | VaultMediaOperation>

export type RecordingVaultPortsBridge = VaultMethods<Exclude<VaultPortOperation, 'confirmPortGrant'>> & {
  /** Confirms the grant, then posts its port to the page's own window. */
  readonly claimPort: (grantId: string) => Promise<VaultResult>
}

export interface RecordingVaultPushes {
  [recordingVaultChannels.lockEvent]: VaultLockEvent
  [recordingVaultChannels.discardRequest]: VaultDiscardRequest
  [recordingVaultMediaChannels.streamUploadProgress]: StreamUploadProgressEvent
}
