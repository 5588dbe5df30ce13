import { isCount } from './bytes'
import { type VaultResult, vaultErr, vaultOk } from './vault-result'

/** In a stereo recording, channel 0 is the microphone and channel 1 the system audio. */
export type PcmChannels = 1 | 2

export const PCM_SAMPLE_RATE = 16_000
/** Samples per channel in one frame: 200 ms. */
export const FRAME_SAMPLES = 3200
export const BYTES_PER_SAMPLE = 2

/** How far a recording has come. `tailBytes` is the size of a short last frame, or 0 if the last frame is whole. */
export interface PcmResumePoint {
  readonly totalFrames: number
  readonly tailBytes: number
}

export interface PcmGeometry extends PcmResumePoint {
  readonly rawPayloadBytes: number
  readonly alignedPayloadBytes: number
  readonly unalignedTailBytes: number
  readonly needsTailRepair: boolean
  /** Per channel. */
  readonly sampleCount: number
  readonly durationMs: number
}

/** Half-open. */
export interface ByteRange {
  readonly start: number
  readonly end: number
}

export interface PcmResumePlan {
  readonly requiredBytes: number
  /** The short last frame, which a writer reads back to complete it in place. */
  readonly tailSlice: ByteRange | null
}

/** The size of one sample of every channel. */
export function sampleGridBytes(channels: PcmChannels): number {
  return channels * BYTES_PER_SAMPLE
}

export function frameBytes(channels: PcmChannels): number {
  return FRAME_SAMPLES * sampleGridBytes(channels)
}

export function alignPcmPayload(rawPayloadBytes: number, channels: PcmChannels): PcmGeometry {
  if (!isCount(rawPayloadBytes)) throw new RangeError('rawPayloadBytes must be a non-negative safe integer')
  const unalignedTailBytes = rawPayloadBytes % sampleGridBytes(channels)
  const alignedPayloadBytes = rawPayloadBytes - unalignedTailBytes
  const sampleCount = alignedPayloadBytes / sampleGridBytes(channels)
  return {
    rawPayloadBytes,
    alignedPayloadBytes,
    unalignedTailBytes,
    needsTailRepair: unalignedTailBytes > 0,
    sampleCount,
    totalFrames: Math.ceil(alignedPayloadBytes / frameBytes(channels)),
    tailBytes: alignedPayloadBytes % frameBytes(channels),
    durationMs: sampleCount / (PCM_SAMPLE_RATE / 1000),
  }
}

/** Fails with "corrupted" when the file is shorter than the audio that was confirmed. */
export function planPcmResumeTail(
  { totalFrames, tailBytes }: PcmResumePoint,
  payloadBytes: number,
  channels: PcmChannels,
): VaultResult<PcmResumePlan> {
  const wholeFrame = frameBytes(channels)
  const isTailValid = isCount(tailBytes) && tailBytes < wholeFrame && tailBytes % sampleGridBytes(channels) === 0
  if (!isCount(totalFrames) || !isTailValid || (tailBytes > 0 && totalFrames === 0)) return vaultErr('invalid-key')
  const tailStart = (totalFrames - 1) * wholeFrame
  const requiredBytes = tailStart + (tailBytes || wholeFrame)
  if (requiredBytes > payloadBytes) return vaultErr('corrupted')
  return vaultOk({ requiredBytes, tailSlice: tailBytes === 0 ? null : { start: tailStart, end: requiredBytes } })
}

/** Pins the first bytes of a recording that may still grow, cut down to whole samples. */
export function resolveClampedAlignedPcmBytes(
  limitBytes: number | undefined,
  alignedPayloadBytes: number,
  channels: PcmChannels,
): VaultResult<number> {
  if (limitBytes === undefined) return vaultOk(alignedPayloadBytes)
  if (!isCount(limitBytes)) return vaultErr('invalid-key')
  return vaultOk(alignPcmPayload(Math.min(limitBytes, alignedPayloadBytes), channels).alignedPayloadBytes)
}
