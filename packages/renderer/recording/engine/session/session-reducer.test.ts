import { expect, test } from 'vitest'
import { MAX_RECORDING_FRAMES } from '../limits'
import type { RecordingSessionEvent, SessionTransition } from './session-events'
import { reduceRecordingSession } from './session-reducer'
import { createInitialSessionState, type SourceName } from './session-state'

const error = { code: 'capture-failed', origin: 'test', retryable: true, message: '' } as const
const opened = (source: SourceName) => ({ type: 'SOURCE_OPENED', source }) as const
const failed = (source: SourceName) => ({ type: 'SOURCE_FAILED', source, error }) as const
const both = [opened('system'), opened('microphone')]
const sleep = { type: 'SYSTEM_SUSPENDED' } as const
const resume = { type: 'resume' } as const
const limit = { type: 'FRAMES_PERSISTED', upToSeq: MAX_RECORDING_FRAMES - 1 } as const

const started: RecordingSessionEvent[] = [
  { type: 'PERMISSION_PROBED', systemAvailability: { kind: 'available' } },
  { type: 'LOCAL_CAPTURE_STARTED', recordingId: 'a' },
]

test.each<[string, RecordingSessionEvent[], string, string[]]>([
  ['the first source opens', [failed('system'), opened('microphone')], 'recording', ['resume_pipeline']],
  ['no source opens', [failed('system'), failed('microphone')], 'error', []],
  ['system audio fails before the microphone opens', [opened('system'), failed('system')], 'recording', []],
  ['one of two sources fails', [...both, failed('microphone')], 'recording', []],
  ['the last source fails', [...both, failed('microphone'), failed('system')], 'paused', ['pause_pipeline']],
  ['a pause ends', [...both, { type: 'pause' }, resume], 'recording', ['resume_pipeline']],
  ['the machine sleeps during a pause', [...both, { type: 'pause' }, sleep], 'paused', ['suspend_pipeline']],
  ['a sleep ends', [...both, sleep, resume], 'starting', ['open_pipeline']],
  [
    'a device is chosen during sleep',
    [...both, sleep, { type: 'select-microphone-device', deviceId: 'usb' }],
    'paused',
    [],
  ],
  ['the limit is reached', [...both, limit], 'paused', ['suspend_pipeline']],
  ['the limit outlasts a sleep', [...both, limit, sleep, resume], 'paused', []],
  ['another recording stops', [...both, { type: 'LOCAL_CAPTURE_STOPPING', recordingId: 'b' }], 'recording', []],
])('%s', (_, events, phase, effects) => {
  const initial: SessionTransition = { state: createInitialSessionState(), effects: [] }
  const last = [...started, ...events].reduce(({ state }, event) => reduceRecordingSession(state, event), initial)
  expect([last.state.phase.kind, last.effects.map(({ type }) => type)]).toEqual([phase, effects])
})
