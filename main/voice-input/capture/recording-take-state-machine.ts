// The rules of one take, from its first sample to its text, silence or failure:
//
//   waiting → recording → (draining →) stopping → transcribing → over
//
// Every phase can also end the take at once.
import type { LogData } from '#main/lib/logger'
import { assertNever } from '#shared/state/assert-never'
import type { Transition } from '#shared/state/effect-loop'
import type { AudioSourceKind, RecognitionResult } from '../ports/recording-services'
import { toRecordedAudioMs } from './take-audio'
import { type TakeFailure, toTakeFailure } from './take-failure'

const CAPTURE_START_TIMEOUT_MS = 5000
const STOP_DRAIN_TAIL_MS = 80

type TakePhase =
  /** The source was not asked yet. */
  | 'waiting'
  | 'recording'
  /** The key was released before the microphone was ready, whose audio is waited for. */
  | 'draining'
  /** The source was asked to stop. */
  | 'stopping'
  /** All was recorded, and its text is awaited. */
  | 'transcribing'
  /** There is a text, silence or a failure, or the take was released. Nothing changes it any more. */
  | 'over'

export interface RecordingTakeState {
  readonly phase: TakePhase
  readonly source: AudioSourceKind | null
  /** A stop that came while the take was waiting. */
  readonly earlyStop: { readonly drainBudgetMs: number } | null
  readonly hasDrained: boolean
}

/** What the take holds at the moment of an event. */
export interface TakeContent {
  /** Usable samples have arrived. */
  readonly isReady: boolean
  readonly bytes: number
  readonly peakRms: number
  readonly isAudible: boolean
  readonly isShort: boolean
  /** The microphone has given no sound at all, for longer than a tap. */
  readonly isUnheard: boolean
}

export type RecordingTakeEvent =
  | { readonly type: 'BEGIN'; readonly obstacle: 'source-unavailable' | 'permission-missing' | null }
  | { readonly type: 'SOURCE_STARTED' | 'CAPTURE_READY' | 'CAPTURE_START_TIMED_OUT' | 'DRAIN_ENDED' }
  | { readonly type: 'STOP_REQUESTED'; readonly drainBudgetMs: number }
  | { readonly type: 'SOURCE_LOST'; readonly failure: TakeFailure }
  | { readonly type: 'MICROPHONE_FAILED'; readonly isPermissionMissing: boolean }
  | { readonly type: 'SOURCE_STOPPED'; readonly hasRecording: boolean }
  | { readonly type: 'SOURCE_STOP_FAILED'; readonly error: unknown }
  | { readonly type: 'TRANSCRIBED'; readonly result: Exclude<RecognitionResult, { kind: 'failed' }> }
  | { readonly type: 'FAILED'; readonly failure: TakeFailure }
  /** Like `FAILED`, but told only after the source was released. */
  | { readonly type: 'REFUSED'; readonly failure: TakeFailure }
  | { readonly type: 'RELEASED'; readonly onCancelFailure?: (failure: TakeFailure) => void }

export type TakeTimerId = 'capture-start' | 'drain-budget' | 'drain-tail'

export type RecordingTakeEffect =
  | { readonly type: 'start_source' | 'prepare_recognition' | 'stop_source' | 'transcribe' | 'clear_timers' }
  | {
      readonly type: 'schedule_timer'
      readonly timerId: TakeTimerId
      readonly delayMs: number
      readonly event: RecordingTakeEvent
    }
  | { readonly type: 'end_source_stop'; readonly failure: TakeFailure }
  | { readonly type: 'report_ready' }
  | { readonly type: 'report_source_lost'; readonly failure: TakeFailure }
  | { readonly type: 'log'; readonly message: string; readonly data: LogData }
  /** Each of these ends the take. */
  | { readonly type: 'block_microphone' }
  | { readonly type: 'complete_without_audio'; readonly isUnheard: boolean }
  | { readonly type: 'deliver'; readonly result: Exclude<RecognitionResult, { kind: 'failed' }> }
  | {
      readonly type: 'fail'
      readonly failure: TakeFailure
      readonly keepsAudio: boolean
      readonly waitsForCleanup: boolean
    }
  | { readonly type: 'release'; readonly onCancelFailure?: (failure: TakeFailure) => void }

type Step = Transition<RecordingTakeState, RecordingTakeEffect>

export function createInitialRecordingTakeState(source: AudioSourceKind | null): RecordingTakeState {
  return { source, phase: 'waiting', earlyStop: null, hasDrained: false }
}

export function holdsSpeech({ isReady, bytes, isAudible, isShort, isUnheard }: TakeContent): boolean {
  return isReady && bytes > 0 && (isAudible || !isShort) && !isUnheard
}

export function reduceRecordingTake(state: RecordingTakeState, event: RecordingTakeEvent, content: TakeContent): Step {
  const { phase } = state
  if (phase === 'over') return stay(state)
  switch (event.type) {
    case 'BEGIN':
      return begin(state, event.obstacle)
    case 'SOURCE_STARTED': {
      const { earlyStop } = state
      const next = earlyStop && phase === 'recording' ? stop(state, earlyStop.drainBudgetMs, content) : stay(state)
      return { state: next.state, effects: [...next.effects, { type: 'prepare_recognition' }] }
    }
    case 'CAPTURE_READY':
      return captureReady(state)
    case 'CAPTURE_START_TIMED_OUT':
      return fail(state, { code: 'AUDIO_SOURCE_START_TIMEOUT', message: 'Audio capture did not become ready.' })
    case 'STOP_REQUESTED':
      if (phase === 'waiting') return stay({ ...state, earlyStop: event })
      return phase === 'recording' ? stop(state, event.drainBudgetMs, content) : stay(state)
    case 'DRAIN_ENDED':
      return phase === 'draining' ? stopSource(state) : stay(state)
    case 'SOURCE_LOST':
      return loseSource(state, event.failure, content)
    case 'MICROPHONE_FAILED':
      if (phase !== 'recording' && phase !== 'draining') return stay(state)
      if (event.isPermissionMissing && !holdsSpeech(content)) return go(state, 'over', { type: 'block_microphone' })
      return loseSource(state, { code: 'AUDIO_SOURCE_FAILED', message: 'Audio capture failed.' }, content)
    case 'SOURCE_STOPPED':
      return content.isReady ? finish(state, event.hasRecording, content) : completeWithoutAudio(state, content)
    case 'SOURCE_STOP_FAILED':
      return finishUnstopped(state, event.error, content)
    case 'TRANSCRIBED':
      return go(state, 'over', { type: 'deliver', result: event.result })
    case 'FAILED':
      return fail(state, event.failure)
    case 'REFUSED':
      return fail(state, event.failure, { waitsForCleanup: true })
    case 'RELEASED':
      return go(state, 'over', { type: 'release', onCancelFailure: event.onCancelFailure })
    default:
      return assertNever(event)
  }
}

function stay(state: RecordingTakeState): Step {
  return { state, effects: [] }
}

function go(state: RecordingTakeState, phase: TakePhase, ...effects: RecordingTakeEffect[]): Step {
  return { state: { ...state, phase }, effects }
}

function log(message: string, data: LogData, { state, effects }: Step): Step {
  return { state, effects: [{ type: 'log', message, data }, ...effects] }
}

function fail(
  state: RecordingTakeState,
  failure: TakeFailure,
  { keepsAudio = true, waitsForCleanup = false } = {},
): Step {
  return go(state, 'over', { type: 'fail', failure, keepsAudio, waitsForCleanup })
}

function begin(state: RecordingTakeState, obstacle: Extract<RecordingTakeEvent, { type: 'BEGIN' }>['obstacle']): Step {
  if (obstacle === 'source-unavailable') {
    const message = `${state.source ?? 'Selected'} audio source is unavailable.`
    return fail(state, { code: 'AUDIO_RECORDER_UNAVAILABLE', message })
  }
  if (obstacle === 'permission-missing') return go(state, 'over', { type: 'block_microphone' })
  const timeout = {
    type: 'schedule_timer',
    timerId: 'capture-start',
    delayMs: CAPTURE_START_TIMEOUT_MS,
    event: { type: 'CAPTURE_START_TIMED_OUT' },
  } as const
  return go(state, 'recording', ...(state.source === 'microphone' ? [timeout] : []), { type: 'start_source' })
}

function captureReady(state: RecordingTakeState): Step {
  const report = { type: 'report_ready' } as const
  if (state.phase !== 'draining') return go(state, state.phase, { type: 'clear_timers' }, report)
  const tail = { timerId: 'drain-tail', delayMs: STOP_DRAIN_TAIL_MS, event: { type: 'DRAIN_ENDED' } } as const
  return go(state, 'draining', { type: 'schedule_timer', ...tail }, report)
}

function stop(state: RecordingTakeState, drainBudgetMs: number, { isReady }: TakeContent): Step {
  if (drainBudgetMs <= 0 || isReady || state.source !== 'microphone') return stopSource(state)
  const budget = { timerId: 'drain-budget', delayMs: drainBudgetMs, event: { type: 'DRAIN_ENDED' } } as const
  return go({ ...state, hasDrained: true }, 'draining', { type: 'clear_timers' }, { type: 'schedule_timer', ...budget })
}

function stopSource(state: RecordingTakeState): Step {
  return go(state, 'stopping', { type: 'clear_timers' }, { type: 'stop_source' })
}

/** What was said until then is kept: the take goes on without its source until it is stopped. */
function loseSource(state: RecordingTakeState, failure: TakeFailure, content: TakeContent): Step {
  if (state.phase === 'transcribing') return stay(state)
  if (state.phase === 'stopping') return go(state, 'stopping', { type: 'end_source_stop', failure })
  if (!holdsSpeech(content)) return fail(state, failure, { keepsAudio: false })
  const data = { code: failure.code, recordedAudioMs: toRecordedAudioMs(content.bytes) }
  const isStopWanted = state.phase === 'draining'
  const next = isStopWanted ? stopSource(state) : go(state, state.phase, { type: 'report_source_lost', failure })
  return log('audio source lost', data, next)
}

function completeWithoutAudio(state: RecordingTakeState, { isUnheard }: TakeContent): Step {
  return go(state, 'over', { type: 'complete_without_audio', isUnheard })
}

/** What a microphone has captured until then is transcribed anyway, and so is speech from a ring. */
function finishUnstopped(state: RecordingTakeState, error: unknown, content: TakeContent): Step {
  if (state.source !== 'microphone' && !holdsSpeech(content)) {
    const isEmpty = (error as { code?: unknown } | null)?.code === 'RING_AUDIO_EMPTY'
    const code = isEmpty ? 'RING_AUDIO_EMPTY' : 'AUDIO_SOURCE_STOP_FAILED'
    return fail(state, toTakeFailure(code, error, 'Audio source failed to stop.'))
  }
  const data = { code: 'AUDIO_SOURCE_STOP_FAILED', source: state.source }
  return log('source stop failed', data, finish(state, false, content))
}

/** A short, silent take is an accidental tap; no request is made for it. */
function finish(state: RecordingTakeState, hasRecording: boolean, content: TakeContent): Step {
  if (content.bytes === 0 && !hasRecording) return completeWithoutAudio(state, content)
  if (state.source === 'microphone' && (state.hasDrained || content.isShort) && !content.isAudible) {
    const data = {
      stoppedViaDrain: state.hasDrained,
      readyAudioMs: toRecordedAudioMs(content.bytes),
      peakRms: Number(content.peakRms.toFixed(4)),
    }
    return log('short silent capture suppressed locally', data, completeWithoutAudio(state, content))
  }
  return content.isUnheard ? completeWithoutAudio(state, content) : go(state, 'transcribing', { type: 'transcribe' })
}
