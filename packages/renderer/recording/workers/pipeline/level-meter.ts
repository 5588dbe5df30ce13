import { LEVEL_INTERVAL_MS, SAMPLES_PER_MS } from '../../engine/limits'

const FULL_SCALE = 32768

/** Reports the level of one source whenever enough of its samples have passed. */
export function createLevelMeter(onLevel: (rms: number, peak: number) => void): (samples: Int16Array) => void {
  let count = 0
  let energy = 0
  let peak = 0
  return (samples) => {
    for (const sample of samples) {
      energy += sample * sample
      peak = Math.max(peak, Math.abs(sample))
    }
    count += samples.length
    if (count < LEVEL_INTERVAL_MS * SAMPLES_PER_MS) return
    onLevel(Math.sqrt(energy / count) / FULL_SCALE, peak / FULL_SCALE)
    count = energy = peak = 0
  }
}
