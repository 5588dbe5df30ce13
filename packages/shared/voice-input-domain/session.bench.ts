import type { BenchRow } from '../bench/bench-row'
import type { VoiceInputEvent } from './session-events'
import { voiceInputReducer } from './session-reducer'
import { createInitialVoiceInputState } from './session-state'
import { toVoiceInputSnapshot } from './voice-input-snapshot'

const DICTATION: readonly VoiceInputEvent[] = [
  { type: 'FN_DOWN', atMs: 1000 },
  { type: 'CAPTURE_READY', atMs: 1100 },
  { type: 'FN_UP', atMs: 2000 },
  { type: 'TRANSCRIBE_DONE', atMs: 2500, text: 'See you at noon.', appliedPostProcessLevel: 1 },
  { type: 'TIMER_FIRED', atMs: 3000, timerId: 'context-capture-wait' },
  { type: 'POPUP_DISMISSED', atMs: 4000 },
]

/** Events per second through the reducer and the snapshot, in whole dictations. */
function measureVoiceSessionEvents(durationMs = 1000): number {
  const startedAtMs = Date.now()
  let state = createInitialVoiceInputState(0)
  let count = 0
  let elapsedMs = 0
  while (elapsedMs < durationMs) {
    for (let round = 0; round < 1000; round += 1) {
      for (const event of DICTATION) {
        state = voiceInputReducer(state, event).state
        toVoiceInputSnapshot(state, 0.5, count)
        count += 1
      }
    }
    elapsedMs = Date.now() - startedAtMs
  }
  return Math.round((count * 1000) / elapsedMs)
}

export function measure(): BenchRow[] {
  const perSecond = measureVoiceSessionEvents()
  return [{ what: 'voice session events, with snapshot', value: `${Math.round(perSecond)}/s`, aim: 'over 200,000/s' }]
}
