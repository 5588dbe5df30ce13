import { expect, test } from 'vitest'
import type { AudioSourceKind } from '../ports/recording-services'
import {
  createInitialRecordingTakeState,
  type RecordingTakeEvent,
  reduceRecordingTake,
  type TakeContent,
} from './recording-take-state-machine'

const NOTHING: TakeContent = {
  isReady: false,
  bytes: 0,
  peakRms: 0,
  isAudible: false,
  isShort: true,
  isUnheard: false,
}
const MUTE: TakeContent = { ...NOTHING, isReady: true, bytes: 64_000, isShort: false, isUnheard: true }
const SPEECH: TakeContent = { ...MUTE, peakRms: 0.1, isAudible: true, isUnheard: false }

const BEGIN: RecordingTakeEvent = { type: 'BEGIN', obstacle: null }
const STOP: RecordingTakeEvent = { type: 'STOP_REQUESTED', drainBudgetMs: 0 }
const STOPPED: RecordingTakeEvent = { type: 'SOURCE_STOPPED', hasRecording: false }
const STOP_FAILED: RecordingTakeEvent = { type: 'SOURCE_STOP_FAILED', error: new Error('timed out') }
const NOT_PERMITTED: RecordingTakeEvent = { type: 'MICROPHONE_FAILED', isPermissionMissing: true }
const LOST: RecordingTakeEvent = { type: 'SOURCE_LOST', failure: { code: 'RING_DISCONNECTED', message: '' } }

interface Row {
  readonly take: string
  readonly source?: AudioSourceKind
  readonly events: readonly RecordingTakeEvent[]
  readonly content: TakeContent
  readonly phase: string
  /** What the last event leads to. */
  readonly effects: readonly string[]
}

test.each<Row>([
  {
    take: 'stopped before its source was asked stops as soon as that has started',
    events: [STOP, BEGIN, { type: 'SOURCE_STARTED' }],
    content: NOTHING,
    phase: 'stopping',
    effects: ['clear_timers', 'stop_source', 'prepare_recognition'],
  },
  {
    take: 'that loses its permission in mid-speech keeps what was said',
    events: [BEGIN, NOT_PERMITTED],
    content: SPEECH,
    phase: 'recording',
    effects: ['log', 'report_source_lost'],
  },
  {
    take: 'that loses its permission before any sound asks for it',
    events: [BEGIN, NOT_PERMITTED],
    content: MUTE,
    phase: 'over',
    effects: ['block_microphone'],
  },
  {
    take: 'whose source is lost while it stops waits for it no longer',
    events: [BEGIN, STOP, LOST],
    content: SPEECH,
    phase: 'stopping',
    effects: ['end_source_stop'],
  },
  {
    take: 'of a muted microphone makes no request',
    events: [BEGIN, STOP, STOPPED],
    content: MUTE,
    phase: 'over',
    effects: ['complete_without_audio'],
  },
  {
    take: 'of a ring that cannot stop is transcribed when it holds speech',
    source: 'ring',
    events: [BEGIN, STOP, STOP_FAILED],
    content: SPEECH,
    phase: 'transcribing',
    effects: ['log', 'transcribe'],
  },
  {
    take: 'of a ring that cannot stop fails without speech',
    source: 'ring',
    events: [BEGIN, STOP, STOP_FAILED],
    content: NOTHING,
    phase: 'over',
    effects: ['fail'],
  },
  {
    take: 'that is over stays so',
    events: [BEGIN, { type: 'RELEASED' }, LOST],
    content: SPEECH,
    phase: 'over',
    effects: [],
  },
])('a take $take', ({ source = 'microphone', events, content, phase, effects }) => {
  let step: ReturnType<typeof reduceRecordingTake> = { state: createInitialRecordingTakeState(source), effects: [] }
  for (const event of events) step = reduceRecordingTake(step.state, event, content)
  expect([step.state.phase, step.effects.map(({ type }) => type)]).toEqual([phase, effects])
})
