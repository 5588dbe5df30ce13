import { WAV_HEADER_BYTES, WAV_MAX_PCM_BYTES } from '../../audio/wav'
import { isCount } from './bytes'
import type { ByteRange } from './pcm-geometry'

export interface VirtualWavRangePlan {
  readonly totalSize: number
  /** Offsets in the WAV header. */
  readonly headerSlice: ByteRange | null
  /** Offsets in the PCM payload. */
  readonly pcmPayloadSlice: ByteRange | null
}

/** A recording is served as a WAV file that is never stored. Splits a range of that file into header and payload. */
export function planVirtualWavRange(
  payloadBytes: number,
  start: number,
  inclusiveEnd: number,
): VirtualWavRangePlan | null {
  if (!isCount(payloadBytes) || payloadBytes > WAV_MAX_PCM_BYTES) return null
  const totalSize = WAV_HEADER_BYTES + payloadBytes
  if (!isCount(start) || !isCount(inclusiveEnd) || start > inclusiveEnd || inclusiveEnd >= totalSize) return null
  const end = inclusiveEnd + 1
  return {
    totalSize,
    headerSlice: start < WAV_HEADER_BYTES ? { start, end: Math.min(end, WAV_HEADER_BYTES) } : null,
    pcmPayloadSlice:
      end > WAV_HEADER_BYTES ? { start: Math.max(0, start - WAV_HEADER_BYTES), end: end - WAV_HEADER_BYTES } : null,
  }
}
