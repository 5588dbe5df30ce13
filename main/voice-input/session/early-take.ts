import { canStartVoiceInput, isCardSurfaceSession, isStillWriting } from '#shared/voice-input-domain/session-selectors'
import type { RecoverableResultSession } from '#shared/voice-input-domain/session-state'
import { isTap } from '#shared/voice-input-domain/session-timings'
import type { EarlyMicrophone } from '../capture/early-microphone'
import type { SpeechJournal, VoiceHistoryStore } from '../ports/history-services'
import type { HotkeyGestureEvent } from '../ports/key-services'
import type { SessionContext } from './session-context'
import type { SessionInputs } from './session-inputs'

/**
 * Somebody speaks on while their last words are still being written. The microphone records at once, and the keys wait
 * with the sound until the next take can begin.
 */
export interface EarlyTake {
  /** Returns whether the gesture waits. */
  receive(event: HotkeyGestureEvent): boolean
  /** Call it after every event of the session. */
  goOn(): void
  /** The next take covers the card that is shown now. It returns after that. */
  coverCard(): void
  /** The session ends. What waits goes into the history. */
  end(): void
  /** Resolves when it is there. */
  whenKept(): Promise<void>
}

export interface EarlyTakeOptions {
  readonly inputs: SessionInputs
  readonly microphone: EarlyMicrophone
  readonly speechJournal: SpeechJournal
  readonly history: Pick<VoiceHistoryStore, 'getOwner'>
  canRecord(): boolean
  setFrontmostApp(name: string, bundleId?: string): void
}

interface Waiting {
  readonly press: Extract<HotkeyGestureEvent, { type: 'shortcut_down' }>
  readonly sessionId: string
  /** What the user did with the keys after that. */
  readonly gestures: HotkeyGestureEvent[]
  /** More was said before the take could begin. */
  hasSpokenOn: boolean
  hasBegun: boolean
}

export function createEarlyTake(context: SessionContext, options: EarlyTakeOptions): EarlyTake {
  const { inputs, microphone, speechJournal, history } = options
  const { dispatch, getState } = context
  let waiting: Waiting | null = null
  /** It came while the user spoke on, so that nobody has read it. */
  let coveredCard: RecoverableResultSession | null = null
  let count = 0
  let kept: Promise<unknown> = Promise.resolve()

  function keep(): void {
    kept = Promise.all([kept, microphone.moveToHistory()])
  }

  function begin(press: Waiting['press']): void {
    count += 1
    waiting = { press, sessionId: `early-${count}`, gestures: [], hasSpokenOn: false, hasBegun: false }
    // A take that failed at once has left its sound.
    keep()
    const { appName: app, bundleId } = press
    const owner = history.getOwner() ?? undefined
    microphone.begin(waiting.sessionId, speechJournal.begin({ source: 'microphone', owner, app, bundleId }))
    dispatch({ type: 'INPUT_ACCEPTED_EARLY', atMs: press.ts })
  }

  function stopWaiting(): void {
    if (waiting === null) return
    waiting = null
    dispatch({ type: 'TOAST_DISMISSED', atMs: context.now() })
  }

  function end(): void {
    coveredCard = null
    keep()
    stopWaiting()
  }

  function coverCard(): void {
    const { session } = getState()
    if (isCardSurfaceSession(session)) coveredCard = session
  }

  function returnCard(): void {
    if (coveredCard === null || getState().session.kind !== 'idle') return
    const { result, reason, notice } = coveredCard
    coveredCard = null
    dispatch({ type: 'CARD_RETURNED', atMs: context.now(), result, reason, notice })
  }

  /** Returns whether the take that has begun need not hear of it. */
  function forget({ hasBegun }: Waiting): boolean {
    microphone.forget()
    stopWaiting()
    return !hasBegun
  }

  /** What is said now joins what waits already. Returns false where only one of the two is a question. */
  function speakOn({ slot, ts }: Waiting['press'], taken: Waiting): boolean {
    const isPlain = taken.gestures.every(({ type }) => type !== 'mode_toggle')
    if (taken.hasBegun || !isPlain || slot !== taken.press.slot || !options.canRecord()) return false
    taken.gestures.length = 0
    taken.hasSpokenOn = true
    microphone.goOn()
    dispatch({ type: 'INPUT_ACCEPTED_EARLY', atMs: ts })
    return true
  }

  function release(atMs: number, taken: Waiting): boolean {
    if (!taken.hasSpokenOn && isTap(atMs - taken.press.ts)) {
      const isOver = forget(taken)
      if (isOver) dispatch({ type: 'INPUT_REJECTED', atMs })
      return isOver
    }
    microphone.end()
    taken.gestures.push({ type: 'shortcut_up', ts: atMs })
    return true
  }

  return {
    end,
    coverCard,
    async whenKept() {
      await kept
    },
    receive(event) {
      if (waiting === null) {
        if (event.type !== 'shortcut_down' || !isStillWriting(getState()) || !options.canRecord()) return false
        begin(event)
        return true
      }
      const isComplete = waiting.gestures.some(({ type }) => type === 'shortcut_up')
      switch (event.type) {
        case 'shortcut_down':
          // The press ends a question, as always.
          if (getState().session.kind === 'thinking') inputs.handleHotkeyGesture(event)
          else if (!isComplete || !speakOn(event, waiting)) dispatch({ type: 'INPUT_REJECTED', atMs: event.ts })
          return true
        case 'shortcut_up':
          return isComplete || release(event.ts, waiting)
        case 'shortcut_cancelled':
          if (isComplete) return true
          // Otherwise the system took the keys away from somebody who was speaking.
          return event.reason === 'chord_disambiguated' && !waiting.hasSpokenOn
            ? forget(waiting)
            : release(event.ts, waiting)
        case 'mode_toggle':
          if (isComplete) return true
          if (waiting.hasSpokenOn) {
            // The question would take the dictation before it along.
            dispatch({ type: 'INPUT_REJECTED', atMs: event.ts })
            return release(event.ts, waiting)
          }
          waiting.gestures.push(event)
          return true
        default:
          return false
      }
    },
    goOn() {
      if (waiting === null) return returnCard()
      const { press, sessionId, gestures, hasBegun } = waiting
      if (hasBegun) {
        // A take can only be ended once it has heard something.
        if (getState().session.kind === 'preparing_hold') return
        waiting = null
        gestures.forEach(inputs.handleHotkeyGesture)
      } else if (canStartVoiceInput(getState()) && !isStillWriting(getState())) {
        waiting.hasBegun = true
        coverCard()
        if (press.appName !== undefined) options.setFrontmostApp(press.appName, press.bundleId)
        if (!inputs.handleFnDown(press.ts, press.slot, press.activationTimestamp, sessionId)) end()
      }
    },
  }
}
