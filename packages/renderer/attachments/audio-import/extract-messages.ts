export type ExtractFailureCode =
  | 'no-audio-track'
  | 'unknown-codec'
  | 'unsupported-channels'
  | 'undecodable-codec'
  | 'encoder-unavailable'
  | 'storage-unavailable'
  | 'extract-failed'

export interface ExtractedAudio {
  readonly file: File
  readonly mode: 'passthrough' | 'copy' | 'transcode'
  readonly durationSeconds: number
  readonly sourceCodec: string
}

export type ExtractOutcome =
  ({ readonly ok: true } & ExtractedAudio) | { readonly ok: false; readonly code: ExtractFailureCode }

export interface ExtractStart {
  readonly kind: 'start'
  readonly file: File
  /** The output's name in the audio import directory. */
  readonly tmpFileName: string
}

export type ExtractMessage =
  { readonly kind: 'progress'; readonly value: number } | { readonly kind: 'result'; readonly outcome: ExtractOutcome }
