import type { VoiceInputRingPurpose } from '#shared/voice-input-domain/session-events'
import { canStartVoiceInput, isStillWriting } from '#shared/voice-input-domain/session-selectors'
import type { JournalledTake } from '../ports/history-services'
import type { SessionContext } from './session-context'
import type { SessionInputs } from './session-inputs'

/** Somebody speaks on into a ring while their last words are still being written. The ring's sound waits for a take. */
export interface EarlyRingTake extends Pick<SessionInputs, 'requestRingRecordingStart' | 'requestRingRecordingStop'> {
  isWaiting(): boolean
  /** 16-bit mono samples at 16 kHz that no take has got yet. */
  hear(base64: string): void
  markLongPress(): void
  /** Begins the take as soon as it can. */
  goOn(): void
  /** No take will come. What was said goes into the history. */
  end(): void
  /** Resolves when it is there. */
  whenKept(): Promise<void>
}

export interface EarlyRingTakeOptions {
  readonly inputs: SessionInputs
  canRecord(): boolean
  beginJournal(): JournalledTake
  /** Lets the ring drop the sound that it has kept. */
  dropSound(): void
  /** The next take covers what the session shows. */
  onBegin(): void
}

interface Waiting {
  readonly startedAtMs: number
  readonly journal: JournalledTake
  purpose: VoiceInputRingPurpose
  hasBegun: boolean
  hasEnded: boolean
}

export function createEarlyRingTake(context: SessionContext, options: EarlyRingTakeOptions): EarlyRingTake {
  const { inputs } = options
  const { dispatch, getState, now } = context
  let waiting: Waiting | null = null
  let kept: Promise<unknown> = Promise.resolve()

  function end(): void {
    if (waiting === null) return
    kept = Promise.all([kept, waiting.journal.moveToHistory()])
    waiting = null
    options.dropSound()
    dispatch({ type: 'TOAST_DISMISSED', atMs: now() })
  }

  return {
    isWaiting: () => waiting !== null,
    requestRingRecordingStart(atMs, startedAtMs, purpose) {
      if (waiting !== null) {
        waiting.hasEnded = false
        return true
      }
      if (!isStillWriting(getState()) || !options.canRecord()) {
        return inputs.requestRingRecordingStart(atMs, startedAtMs, purpose)
      }
      waiting = { startedAtMs, journal: options.beginJournal(), purpose, hasBegun: false, hasEnded: false }
      dispatch({ type: 'INPUT_ACCEPTED_EARLY', atMs })
      return true
    },
    requestRingRecordingStop(atMs) {
      if (waiting === null) return inputs.requestRingRecordingStop(atMs)
      waiting.hasEnded = true
      return true
    },
    hear: (base64) => waiting?.journal.add(Buffer.from(base64, 'base64')),
    markLongPress() {
      if (waiting !== null) waiting.purpose = 'serverAskAi'
      dispatch({ type: 'RING_LONG_PRESS_CONFIRMED', atMs: now() })
    },
    goOn() {
      if (waiting === null) return
      const { startedAtMs, purpose, journal, hasBegun, hasEnded } = waiting
      if (hasBegun) {
        if (getState().session.kind === 'preparing_latched') return
        waiting = null
        void journal.end()
        // The ring is still handing over what it has kept.
        if (hasEnded) queueMicrotask(() => inputs.requestRingRecordingStop(now()))
      } else if (canStartVoiceInput(getState()) && !isStillWriting(getState())) {
        waiting.hasBegun = true
        options.onBegin()
        if (!inputs.requestRingRecordingStart(now(), startedAtMs, purpose)) end()
      }
    },
    end,
    async whenKept() {
      await kept
    },
  }
}
