import { expect, test } from 'vitest'
import { createInitialVoiceInputState, type VoiceInputState } from '#shared/voice-input-domain/session-state'
import { toVoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot'
import { createCapsuleDisplayState, resolveCapsuleOffsets, updateCapsuleDisplayState } from './capsule-display-state'

const show = (state: Partial<VoiceInputState>) =>
  toVoiceInputSnapshot({ ...createInitialVoiceInputState(0), sessionId: 'one', ...state })

const handsFree = {
  session: { kind: 'recording_latched', input: { source: 'microphone' }, startedAtMs: 0, stopPressArmed: false },
} as const
const idle = { sessionId: null, session: { kind: 'idle' } } as const

test('the capsule closes from the shape that was seen last', () => {
  const open = createCapsuleDisplayState(show(handsFree), null)
  expect(resolveCapsuleOffsets(open)).toEqual({ cancel: -49, waveform: 0, brain: 49 })

  const closed = updateCapsuleDisplayState(open, show(idle), null)
  expect(closed.displayVisual.width).toBe(146)
  expect(closed.displayWaveformTone).toBe('blue')
  expect(resolveCapsuleOffsets(closed)).toEqual({ cancel: -33, waveform: -10, brain: 38 })
})

test('it opens again for another session, even if it is still there from the last one', () => {
  const first = createCapsuleDisplayState(show(handsFree), null)
  const openings = [
    show(handsFree),
    show({ ...handsFree, sessionId: 'two' }),
    show({ ...handsFree, sessionId: 'two' }),
    show(idle),
    show({ ...handsFree, sessionId: 'three' }),
  ]
  let display = first
  const isOpening = openings.map((snapshot) => {
    display = updateCapsuleDisplayState(display, snapshot, null)
    return display.isOpening
  })
  expect([first.isOpening, ...isOpening]).toEqual([true, false, true, false, false, true])
})
