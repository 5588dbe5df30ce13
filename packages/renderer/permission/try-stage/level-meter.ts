import { mapRmsToLevel } from '#shared/audio/level'

const DEFAULT_FLOOR = 0.0035
const GAIN = 1.5

export interface LevelMeterState {
  /** The take is running; else the meter rests. */
  readonly isHeld: boolean
  readonly audioLevel: number
  readonly floor: number
  /** What the meter shows, from 0 to 1. */
  readonly level: number
}

export const RESTING_LEVEL_METER: LevelMeterState = { isHeld: false, audioLevel: 0, floor: DEFAULT_FLOOR, level: 0 }

const usableFloor = (floor: number, isHeld: boolean) =>
  isHeld && Number.isFinite(floor) && floor > 0 ? floor : DEFAULT_FLOOR

export function stepLevelMeter(last: LevelMeterState, isHeld: boolean, audioLevel: number): LevelMeterState {
  const input = isHeld && Number.isFinite(audioLevel) ? Math.max(0, audioLevel) : 0
  const { level, floor } = mapRmsToLevel(input, usableFloor(last.floor, isHeld), GAIN)
  return { isHeld, audioLevel, floor: usableFloor(floor, isHeld), level }
}
