import { approach } from '../run-every-frame'

export const WAVEFORM_WIDTH = 42
export const WAVEFORM_HEIGHT = 22

const BAR_STEP = 4
const QUIET_HEIGHT = 1.5
const LOUD_HEIGHT = 18
// How far each bar goes with the voice: no two neighbours alike, so that it looks spoken and not measured.
const REACH = [0.2, 0.46, 0.3, 0.74, 0.5, 1, 0.6, 0.88, 0.4, 0.54, 0.22]
const CENTRE = (REACH.length - 1) / 2

export interface Waveform {
  /** The bars as path data, drawn with a round line. */
  next(level: number, elapsedSeconds: number): string
}

/**
 * A sound rises in the middle and spreads outwards: each bar follows its inner neighbour. In silence a slow swell shows
 * that the microphone is open. `isStill` disables both, and the bars only rise and fall together.
 */
export function createWaveform(isStill: boolean): Waveform {
  const rings = new Array<number>(CENTRE + 1).fill(0)
  let seconds = 0

  function barHeight(reach: number, index: number): number {
    const ring = Math.abs(index - CENTRE)
    if (isStill) return QUIET_HEIGHT + LOUD_HEIGHT * reach * (rings[0] ?? 0)
    const flicker = 0.86 + 0.14 * Math.sin(seconds * (7 + index * 0.9) + index * 2.1)
    const swell = 1.6 * Math.max(0, Math.sin(seconds * 3.2 - ring * 0.7)) ** 3
    return QUIET_HEIGHT + Math.max(swell, LOUD_HEIGHT * reach * flicker * (rings[ring] ?? 0))
  }

  return {
    next(level, elapsedSeconds) {
      seconds += elapsedSeconds
      rings.forEach((value, ring) => {
        const inner = ring === 0 ? level : (rings[ring - 1] ?? 0)
        rings[ring] = approach(value, inner, elapsedSeconds, inner > value ? 0.022 : 0.05)
      })
      return REACH.map((reach, index) => {
        const height = barHeight(reach, index)
        const top = (WAVEFORM_HEIGHT - height) / 2
        return `M${index * BAR_STEP + 1} ${top.toFixed(2)}v${height.toFixed(2)}`
      }).join('')
    },
  }
}
