import { clamp } from '../geometry/clamp'

const DEFAULT_FLOOR = 0.0035
const DEFAULT_GAIN = 1.5
const MAX_FLOOR = 0.012

const positiveOr = (value: number, fallback: number) => (Number.isFinite(value) && value > 0 ? value : fallback)

function readRms(rms: number): number {
  if (Number.isNaN(rms)) return 0
  return Number.isFinite(rms) ? clamp(rms, 0, 100) : 10
}

/**
 * What a level meter shows for a loudness, from 0 to 1. The noise floor follows the room: it falls quickly and rises
 * slowly, so that speech stands out of any background. Hand the returned floor to the next call.
 */
export function mapRmsToLevel(
  rmsValue: number,
  floorValue: number = DEFAULT_FLOOR,
  gainValue: number = DEFAULT_GAIN,
): { readonly level: number; readonly floor: number } {
  const rms = readRms(rmsValue)
  const lastFloor = Math.min(MAX_FLOOR, positiveOr(floorValue, DEFAULT_FLOOR))
  const gain = Math.min(100, positiveOr(gainValue, DEFAULT_GAIN))
  const floor = rms < lastFloor ? lastFloor * 0.88 + rms * 0.12 : Math.min(MAX_FLOOR, lastFloor + 0.000015)
  const threshold = Math.max(0.0036, floor * 1.55)
  if (rms <= threshold) return { level: 0, floor }
  const loudness = (rms - 0.65 * threshold) * Math.max(0.1, gain)
  const decibels = 20 * Math.log10(Math.max(0.0001, loudness))
  const share = clamp((decibels + 46) / 33, 0, 1)
  return { level: clamp(share * share * (3 - 2 * share) * 1.06, 0, 1), floor }
}
