import { computePeakFrameRms } from './pcm-loudness'

const PCM_BYTES_PER_MS = 32

/** Below this a take holds nothing that was spoken. */
const AUDIBLE_PEAK_RMS = 0.008
/** 400 ms: a take that is shorter may be a mere tap. */
const SHORT_TAKE_BYTES = 12_800

export const toRecordedAudioMs = (bytes: number) => Math.round(bytes / PCM_BYTES_PER_MS)

/** All the PCM that one take has accepted. The chunks are shared with whoever sends them, never copied. */
export interface TakeAudio {
  readonly chunks: readonly Uint8Array[]
  readonly bytes: number
  readonly peakRms: number
  add(chunk: Uint8Array): void
  /** Frees the chunks. */
  discard(): void
  isAudible(): boolean
  isShort(): boolean
  join(): Uint8Array
}

export function createTakeAudio(): TakeAudio {
  const chunks: Uint8Array[] = []
  let bytes = 0
  let peakRms = 0
  return {
    chunks,
    get bytes() {
      return bytes
    },
    get peakRms() {
      return peakRms
    },
    add(chunk) {
      chunks.push(chunk)
      bytes += chunk.length
      peakRms = Math.max(peakRms, computePeakFrameRms(chunk))
    },
    discard() {
      chunks.length = 0
    },
    isAudible: () => peakRms >= AUDIBLE_PEAK_RMS,
    isShort: () => bytes < SHORT_TAKE_BYTES,
    join: () => Buffer.concat(chunks, bytes),
  }
}
