import type { PcmChannels, PcmResumePoint } from '#shared/recording-domain/storage/pcm-geometry'
import type { SourceName } from '../../engine/session/session-state'

/** The extent of a recording's audio: its frames, a short last one included, and that frame's size. */
export type PipelineBoundary = PcmResumePoint

/** How the worker reaches the recording's PCM file. */
export type PipelineTransport =
  /** The core writes the file. */
  | { readonly kind: 'port'; readonly port: MessagePort; readonly resumeTailFrame: Uint8Array | null }
  /** The worker itself writes to the browser's file store. */
  | { readonly kind: 'opfs'; readonly requireHeader?: boolean }

export interface OpenPipelineMessage {
  readonly type: 'open'
  readonly sessionId: string
  readonly channels: PcmChannels
  readonly sources: readonly { readonly source: SourceName }[]
  readonly resume?: PipelineBoundary
  readonly transport: PipelineTransport
}

export type PcmMessage =
  /** Mono float samples at the device's rate. */
  | { readonly type: 'pcm'; readonly source: SourceName; readonly sampleRate: number; readonly buffer: ArrayBuffer }
  /** Mono 16-bit samples at 16 kHz. */
  | { readonly type: 'pcm-s16'; readonly source: SourceName; readonly buffer: ArrayBuffer }

export type PipelineInbound =
  | OpenPipelineMessage
  | PcmMessage
  | { readonly type: 'remove-source' | 'restore-source' | 'attach-source'; readonly source: SourceName }
  | { readonly type: 'gate'; readonly open: boolean }
  | { readonly type: 'flush' | 'close' }
  /** Answered at once, however long the disk takes. */
  | { readonly type: 'ping' }

export type PersistFailureReason = 'storage-full' | 'storage-unavailable' | 'io'

export interface WorkerErrorMessage {
  readonly type: 'worker-error'
  readonly name: string
  readonly message: string
  readonly stack?: string
  readonly context: 'open' | 'dispatch' | 'flush-interval'
}

export type PipelineOutbound =
  | { readonly type: 'frame'; readonly seq: number; readonly buffer: ArrayBuffer }
  /** The write is queued. Only "frames-flushed" says that audio is on disk. */
  | { readonly type: 'frames-persisted'; readonly upToSeq: number }
  | { readonly type: 'frames-flushed'; readonly upToSeq: number; readonly tailBytes: number }
  | { readonly type: 'source-stalled'; readonly source: SourceName }
  | { readonly type: 'pcm-consumed'; readonly byteLength: number }
  | { readonly type: 'level'; readonly source: SourceName; readonly rms: number; readonly peak: number }
  | { readonly type: 'gate-closed' | 'pong' }
  | ({ readonly type: 'closed' } & PipelineBoundary)
  | WorkerErrorMessage
  | { readonly type: 'persist-failed'; readonly reason: PersistFailureReason; readonly pairedWorkerError: boolean }

export function isPcmMessage(message: PipelineInbound): message is PcmMessage {
  return message.type === 'pcm' || message.type === 'pcm-s16'
}
