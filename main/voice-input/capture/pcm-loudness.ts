/** 20 ms at 16 kHz: short enough that one spoken sound stands out. */
const PEAK_RMS_FRAME_SAMPLES = 320
const BYTES_PER_SAMPLE = 2

/** The loudness of 16-bit PCM, from 0 to 1. */
export function computeAudioRms(pcm: Uint8Array): number {
  const samples = Math.floor(pcm.length / BYTES_PER_SAMPLE)
  if (samples === 0) return 0
  const view = new DataView(pcm.buffer, pcm.byteOffset, pcm.byteLength)
  let squares = 0
  for (let index = 0; index < samples; index += 1) {
    squares += (view.getInt16(index * BYTES_PER_SAMPLE, true) / 32_768) ** 2
  }
  return Math.sqrt(squares / samples)
}

/** The loudness of the loudest frame. */
export function computePeakFrameRms(pcm: Uint8Array): number {
  let peak = 0
  const frameBytes = PEAK_RMS_FRAME_SAMPLES * BYTES_PER_SAMPLE
  for (let start = 0; start < pcm.length; start += frameBytes) {
    peak = Math.max(peak, computeAudioRms(pcm.subarray(start, start + frameBytes)))
  }
  return peak
}
