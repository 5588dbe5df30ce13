import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import type { SourceName } from '../../engine/session/session-state'

/** Converts one stream chunk by chunk, and carries over what does not yet make an output sample. */
type Resampler = (samples: Float32Array) => Int16Array

const DECIMATION = 3
const FILTER_TAPS = 63
const CUTOFF_HZ = 7000

/** A low-pass filter (sinc under a Hamming window) that keeps sound above 8 kHz from folding into the speech band. */
const LOW_PASS = (() => {
  const cutoff = CUTOFF_HZ / (PCM_SAMPLE_RATE * DECIMATION)
  const taps = Array.from({ length: FILTER_TAPS }, (_, index) => {
    const offset = index - (FILTER_TAPS - 1) / 2
    const sinc = offset === 0 ? 2 * cutoff : Math.sin(2 * Math.PI * cutoff * offset) / (Math.PI * offset)
    return sinc * (0.54 - 0.46 * Math.cos((2 * Math.PI * index) / (FILTER_TAPS - 1)))
  })
  const gain = taps.reduce((sum, tap) => sum + tap)
  return Float64Array.from(taps, (tap) => tap / gain)
})()

export function assertSampleRate(sampleRate: number): void {
  if (!Number.isInteger(sampleRate) || sampleRate < 8000 || sampleRate > 192_000) {
    throw new RangeError('Invalid PCM sample rate')
  }
}

function toInt16(sample: number): number {
  return Math.max(-32768, Math.min(32767, Math.round(sample * 32768)))
}

function createDecimator(): Resampler {
  let carried = new Float32Array(FILTER_TAPS - DECIMATION)
  return (samples) => {
    const input = new Float32Array(carried.length + samples.length)
    input.set(carried)
    input.set(samples, carried.length)
    const output = new Int16Array(Math.floor((input.length - FILTER_TAPS) / DECIMATION) + 1)
    for (let index = 0; index < output.length; index++) {
      let sum = 0
      for (let tap = 0; tap < FILTER_TAPS; tap++) sum += (input[index * DECIMATION + tap] ?? 0) * (LOW_PASS[tap] ?? 0)
      output[index] = toInt16(sum)
    }
    carried = input.subarray(output.length * DECIMATION)
    return output
  }
}

/** Each output sample is the average of the inputs that it overlaps, weighted by the overlap. */
function createBoxAverage(rate: number): Resampler {
  let sum = 0
  let filled = 0
  return (samples) => {
    const output = new Int16Array(Math.floor((filled + samples.length * PCM_SAMPLE_RATE) / rate))
    let written = 0
    for (const sample of samples) {
      for (let left = PCM_SAMPLE_RATE; left > 0; ) {
        const weight = Math.min(left, rate - filled)
        sum += sample * weight
        filled += weight
        left -= weight
        if (filled < rate) continue
        output[written++] = toInt16(sum / rate)
        sum = 0
        filled = 0
      }
    }
    return output
  }
}

function createResampler(rate: number): Resampler {
  if (rate === PCM_SAMPLE_RATE) return (samples) => Int16Array.from(samples, toInt16)
  return rate === PCM_SAMPLE_RATE * DECIMATION ? createDecimator() : createBoxAverage(rate)
}

/** Brings each source's float samples to 16-bit samples at 16 kHz. */
export function createSampleRateNormalizer() {
  const streams = new Map<SourceName, { readonly rate: number; readonly resample: Resampler }>()
  let isOpen = true

  return {
    /** Returns null while the gate is closed. */
    normalize(source: SourceName, rate: number, samples: Float32Array): Int16Array | null {
      if (!isOpen) return null
      assertSampleRate(rate)
      const known = streams.get(source)
      const stream = known?.rate === rate ? known : { rate, resample: createResampler(rate) }
      streams.set(source, stream)
      return stream.resample(samples)
    },
    setGate(open: boolean): void {
      isOpen = open
      if (!open) streams.clear()
    },
    resetSource(source: SourceName): void {
      streams.delete(source)
    },
  }
}
