import type { VaultErrorCode } from '#shared/recording-domain/storage/vault-result'
import type { TranscodeResult } from './transcode-job'
import type { TranscodePortOptions } from './transcode-port-client'

/** A worker runs one job. */
export type ExportInbound = ({ readonly type: 'transcode-port' } & TranscodePortOptions) | { readonly type: 'cancel' }

/** Any number of progress messages, then one "done" or "failed". */
export type ExportOutbound =
  | { readonly type: 'progress'; readonly fraction: number }
  | ({ readonly type: 'done' } & TranscodeResult)
  | { readonly type: 'failed'; readonly message: string; readonly code?: VaultErrorCode }
