/*
 * Turns loudness readings into the heights and opacities of eleven bars, one tick at a time.
 * `stepAudioLevelEnvelope` first brings the tick's numbers into range. While recording,
 * `followLevel` then updates levels and history, and `moveBars` must come after it because it
 * draws from them; otherwise `settle` eases the bars back to rest. The state passed in is not
 * changed, so the caller has to hand the returned one to the next step.
 */
import { clamp } from '../geometry/clamp'
import { mapRmsToLevel } from './level'

/** How strongly each bar follows the level, and the slow wave of a silence. */
const LEVEL_WEIGHTS = [0.22, 0.36, 0.66, 0.88, 1, 0.82, 0.64, 0.38, 0.26, 0.2, 0.16]
const SILENCE_WEIGHTS = [0.28, 0.44, 0.66, 0.88, 1, 0.88, 0.66, 0.44, 0.34, 0.28, 0.24]
/** The ripple spreads outwards from this bar. */
const CENTER_BAR = 4
const MIN_HEIGHT = 4
const MAX_HEIGHT = 15
const HISTORY_LENGTH = 16
/**
 * At 60 ticks a second every tick adds a sample, at 120 every second one, so the ripple's speed
 * depends little on the refresh rate.
 */
const HISTORY_INTERVAL_MS = 14
const WAVE_PERIOD_MS = 2100
const WAVE_AMPLITUDE = 2.1

/** An eleven-bar level meter between two animation ticks. Draw `barHeights` and `barOpacities`. */
export interface AudioLevelEnvelopeState {
  /**
   * Each recording tick replaces it with the floor that `mapRmsToLevel` returns.
   */
  readonly noiseFloor: number
  readonly fastLevel: number
  readonly slowLevel: number
  readonly onset: number
  /**
   * From 0 for sound to 1 for silence. It falls quickly and rises slowly, so short pauses hardly
   * show.
   */
  readonly silenceRatio: number
  readonly wasRecording: boolean
  /**
   * When the current recording began; the silent wave counts its phase from here.
   */
  readonly recordingAnchorMs: number
  /** Newest first. */
  readonly ringHistory: readonly number[]
  readonly lastHistorySampleMs: number
  readonly barHeights: readonly number[]
  readonly barOpacities: readonly number[]
}

export interface AudioLevelTick {
  readonly rawRms: number
  readonly gain?: number
  /** Since the last tick. */
  readonly dtMs?: number
  readonly nowMs: number
  readonly active: boolean
  readonly recording: boolean
}

/** Moves a value towards its target with one time constant for rising and one for falling. */
function follow(value: number, target: number, dtMs: number, riseMs: number, fallMs = riseMs): number {
  // The step covers a share between 0 and 1 of the distance, so the value cannot overshoot. After
  // one time constant, about 63% of the way is done.
  return value + (target - value) * (1 - Math.exp(-dtMs / (target > value ? riseMs : fallMs)))
}

export function createAudioLevelEnvelope(): AudioLevelEnvelopeState {
  return {
    noiseFloor: 0.0035,
    fastLevel: 0,
    slowLevel: 0,
    onset: 0,
    silenceRatio: 1,
    wasRecording: false,
    recordingAnchorMs: 0,
    ringHistory: Array.from({ length: HISTORY_LENGTH }, () => 0),
    lastHistorySampleMs: 0,
    barHeights: LEVEL_WEIGHTS.map(() => MIN_HEIGHT),
    barOpacities: LEVEL_WEIGHTS.map(() => 1),
  }
}

/**
 * The history and the noise floor stay as they are. Clearing `wasRecording` makes the next
 * recording tick set a new anchor.
 */
function settle(state: AudioLevelEnvelopeState, dtMs: number): AudioLevelEnvelopeState {
  const toward = (target: number) => (value: number) => follow(value, target, dtMs, 55)
  return {
    ...state,
    fastLevel: toward(0)(state.fastLevel),
    slowLevel: toward(0)(state.slowLevel),
    onset: 0,
    silenceRatio: 1,
    wasRecording: false,
    barHeights: state.barHeights.map(toward(MIN_HEIGHT)),
    barOpacities: state.barOpacities.map(toward(1)),
  }
}

function followLevel(state: AudioLevelEnvelopeState, { rawRms, gain, dtMs, nowMs }: Required<AudioLevelTick>) {
  // Only an overflow counts as loud; any other non-finite reading is silence.
  const { level, floor } = mapRmsToLevel(Math.max(0, rawRms), state.noiseFloor, gain)
  const fastLevel = follow(state.fastLevel, level, dtMs, 16, 78)
  const slowLevel = follow(state.slowLevel, level, dtMs, 95, 180)
  // Large while the fast level runs ahead of the slow one: 0.6 against 0.2 gives (0.6 - 0.156) ×
  // 1.75 = 0.78. A steady sound leaves only a small rest.
  const onset = clamp((fastLevel - slowLevel * 0.78) * 1.75, 0, 1)
  // Negative when the clock has gone back. A sample is then taken at once, or the history would
  // stand still until the clock caught up.
  const sinceSampleMs = nowMs - state.lastHistorySampleMs
  const sample = clamp(fastLevel * 0.85 + onset * 0.45, 0, 1)
  return {
    ...state,
    noiseFloor: floor,
    fastLevel,
    slowLevel,
    onset,
    silenceRatio: follow(state.silenceRatio, fastLevel < 0.025 ? 1 : 0, dtMs, 180, 38),
    wasRecording: true,
    recordingAnchorMs: state.wasRecording ? state.recordingAnchorMs : nowMs,
    ...((sinceSampleMs >= HISTORY_INTERVAL_MS || sinceSampleMs < 0) && {
      ringHistory: [sample, ...state.ringHistory].slice(0, HISTORY_LENGTH),
      lastHistorySampleMs: nowMs,
    }),
  }
}

function moveBars(state: AudioLevelEnvelopeState, { gain, dtMs, nowMs }: Required<AudioLevelTick>) {
  const { ringHistory, silenceRatio, recordingAnchorMs } = state
  // Gain is already part of the level, so it is damped here: 2 becomes 1.38, and small gains stop
  // at 0.35.
  const gainShape = gain >= 1 ? 1 + (gain - 1) * 0.38 : Math.max(0.35, gain)
  const wavePhase = (((nowMs - recordingAnchorMs) % WAVE_PERIOD_MS) * 2 * Math.PI) / WAVE_PERIOD_MS - Math.PI / 3
  const bars = LEVEL_WEIGHTS.map((weight, bar) => {
    const distance = Math.abs(bar - CENTER_BAR)
    // Distance serves as age: a bar two places from the center shows the sample two steps older
    // than the newest.
    const level = ringHistory[distance] ?? 0
    const shimmer = level > 0.03 ? 0.84 + 0.2 * Math.sin(nowMs * 0.014 - distance * 0.85) : 1
    const wave = 0.5 + 0.5 * Math.sin(wavePhase - distance * 0.42)
    const sound = (MAX_HEIGHT - MIN_HEIGHT) * weight * level * shimmer * gainShape
    const breath = silenceRatio * (SILENCE_WEIGHTS[bar] ?? 0) * WAVE_AMPLITUDE * wave
    // The additions are never negative, so only the upper bound needs a check.
    const target = Math.min(MAX_HEIGHT, MIN_HEIGHT + sound + breath)
    // In full silence the opacity swings between 0.52 and 0.98 with the wave; with sound it goes
    // to 1.
    return {
      height: follow(state.barHeights[bar] ?? MIN_HEIGHT, target, dtMs, 22, 96),
      opacity: 1 - silenceRatio * (0.48 - 0.46 * wave),
    }
  })
  return { ...state, barHeights: bars.map(({ height }) => height), barOpacities: bars.map(({ opacity }) => opacity) }
}

/** Bars ripple with the sound, breathe during a silence, and return to rest when capture stops. */
export function stepAudioLevelEnvelope(state: AudioLevelEnvelopeState, input: AudioLevelTick): AudioLevelEnvelopeState {
  // NaN stands for a missing number, so absent and unusable values take the same defaults below.
  // The clamp on `dtMs` makes a pause of a second count as 40 ms, which keeps the bars from
  // jumping.
  const { gain = Number.NaN, dtMs = Number.NaN, nowMs } = input
  const tick = {
    ...input,
    gain: Number.isFinite(gain) && gain > 0 ? Math.min(100, gain) : 1.5,
    dtMs: Number.isFinite(dtMs) ? clamp(dtMs, 4, 40) : 16,
    nowMs: Math.abs(nowMs) < 1e14 ? nowMs : 0,
  }
  return tick.active && tick.recording ? moveBars(followLevel(state, tick), tick) : settle(state, tick.dtMs)
}
