/*
 * Defines the messages between a page and the storage worker. OpfsMetaOperations is the one table
 * from which the unions of requests and replies are derived, so a new operation is added there and
 * the rest follows. A request carries an id and its reply repeats it, which lets the sender match
 * replies that arrive in another order. The sink and transcode ids are separate from it: they come
 * from an open reply and name the open object in later requests.
 */
import type { VaultBytes } from '#shared/ipc/recording-vault'
import type {
  LocalCustodyObligationUpdate,
  ObligationUpdateResult,
} from '#shared/recording-domain/storage/obligation-update'
import type { PcmChannels, PcmGeometry, PcmResumePoint } from '#shared/recording-domain/storage/pcm-geometry'
import type { PcmHeaderInput } from '#shared/recording-domain/storage/pcm-header'
import type { VaultErrorCode } from '#shared/recording-domain/storage/vault-result'
import type { TranscodeDestination, TranscodeOutput } from './transcode-output'

/** The directory that holds a record. */
export type RecordScope = { readonly kind: 'root' } | { readonly kind: 'recording'; readonly recordingId: string }

/**
 * Both fields together identify a record: they form its lock key, and the base name also gives its
 * file names.
 */
interface RecordKey {
  readonly scope: RecordScope
  readonly baseName: string
}

/** What the worker does: for each request type its fields and the reply to it. */
export interface OpfsMetaOperations {
  'write-dual-slot': { request: RecordKey & { readonly jsonText: string }; reply: { type: 'ok' } }
  /** Replies with the text that is stored now: the earlier one if there was one. */
  'ensure-dual-slot': {
    request: RecordKey & { readonly jsonText: string }
    reply: { type: 'json'; readonly jsonText: string }
  }
  'delete-dual-slot': { request: RecordKey; reply: { type: 'ok' } }
  'update-obligations': {
    request: { readonly update: LocalCustodyObligationUpdate }
    reply: { type: 'obligation-updated'; readonly result: ObligationUpdateResult }
  }
  'init-pcm': { request: { readonly header: PcmHeaderInput }; reply: { type: 'ok' } }
  'repair-pcm-tail': {
    request: { readonly recordingId: string }
    reply: { type: 'geometry'; readonly geometry: PcmGeometry }
  }
  'write-asset': {
    request: { readonly recordingId: string; readonly assetId: string; readonly buffer: ArrayBuffer }
    reply: { type: 'ok' }
  }
  'pcm-sink-open': {
    /**
     * Without `resume` the reply has no tail frame.
     */
    request: { readonly recordingId: string; readonly channels: PcmChannels; readonly resume?: PcmResumePoint }
    /**
     * Also null when the resume point needs no tail. Otherwise its buffer is transferred, so it
     * belongs to the page afterwards.
     */
    reply: { type: 'pcm-sink-opened'; readonly sinkId: string; readonly resumeTailFrame: VaultBytes | null }
  }
  'pcm-sink-write': {
    request: {
      readonly sinkId: string
      /**
       * Counts from the first byte after the PCM header, not from the start of the file.
       */
      readonly logicalOffset: number
      readonly buffer: ArrayBuffer
      /**
       * Length of the whole payload after the write, not of this buffer.
       */
      readonly truncateTo?: number
    }
    reply: { type: 'ok' }
  }
  'pcm-sink-truncate': {
    request: { readonly sinkId: string; readonly logicalByteLength: number }
    reply: { type: 'ok' }
  }
  'pcm-sink-sync': { request: { readonly sinkId: string }; reply: { type: 'ok' } }
  'pcm-sink-size': { request: { readonly sinkId: string }; reply: { type: 'size'; readonly size: number } }
  'pcm-sink-close': { request: { readonly sinkId: string }; reply: { type: 'ok' } }
  'transcode-open': {
    request: { readonly recordingId: string; readonly destination: TranscodeDestination }
    reply: { type: 'transcode-opened'; readonly transcodeId: string }
  }
  'transcode-write': {
    /**
     * Here the offset counts from the start of the output file. Writes need not be in order and
     * may go back over earlier bytes.
     */
    request: { readonly transcodeId: string; readonly offset: number; readonly buffer: ArrayBuffer }
    reply: { type: 'ok' }
  }
  'transcode-finalize': {
    /**
     * Uses up the id, also when finalizing fails.
     */
    request: { readonly transcodeId: string; readonly fastStartRelocate: boolean }
    /**
     * The output's fields lie beside `type`, not in an object of their own.
     */
    reply: { type: 'transcode-finalized' } & TranscodeOutput
  }
  'transcode-abort': { request: { readonly transcodeId: string }; reply: { type: 'ok' } }
  /** Never fails. */
  'probe-opfs': {
    /**
     * Nothing is needed beyond the `type` and `id` of every request.
     */
    request: object
    reply: {
      type: 'probe-result'
      /** Something can be written. */
      readonly available: boolean
      /** There is no room for a recording. */
      readonly isFull: boolean
    }
  }
}

export type OpfsMetaRequestType = keyof OpfsMetaOperations
/**
 * For 'pcm-sink-sync' this gives `type`, `id` and `sinkId`.
 */
export type OpfsMetaRequestOf<Type extends OpfsMetaRequestType> = {
  readonly type: Type
  readonly id: number
} & OpfsMetaOperations[Type]['request']
/**
 * Builds one request per type and then joins them, so checking `type` narrows to the fields of
 * that request. Passing the whole union to OpfsMetaRequestOf would lose that link.
 */
export type OpfsMetaRequest = { [Type in OpfsMetaRequestType]: OpfsMetaRequestOf<Type> }[OpfsMetaRequestType]

export type OpfsMetaSuccess = OpfsMetaOperations[OpfsMetaRequestType]['reply']
export type OpfsMetaReply = { readonly id: number } & (
  | OpfsMetaSuccess
  | { readonly type: 'err'; readonly code: VaultErrorCode }
)
