import { canStartVoiceInput, isVoiceInputBusy } from '#shared/voice-input-domain/session-selectors'
import { HOLD_TAP_GATE_MS } from '#shared/voice-input-domain/session-timings'
import type { EarlyMicrophone } from '../capture/early-microphone'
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
  forget(): void
}

export interface EarlyTakeOptions {
  readonly inputs: SessionInputs
  readonly microphone: EarlyMicrophone
  canRecord(): boolean
  setFrontmostApp(name: string, bundleId?: string): void
}

interface Waiting {
  readonly press: Extract<HotkeyGestureEvent, { type: 'shortcut_down' }>
  readonly sessionId: string
  /** What the user did with the keys after that. */
  readonly gestures: HotkeyGestureEvent[]
  hasBegun: boolean
}

export function createEarlyTake(context: SessionContext, options: EarlyTakeOptions): EarlyTake {
  const { inputs, microphone } = options
  const { dispatch, getState } = context
  let waiting: Waiting | null = null
  let count = 0

  function begin(press: Waiting['press']): void {
    count += 1
    waiting = { press, sessionId: `early-${count}`, gestures: [], hasBegun: false }
    microphone.begin(waiting.sessionId)
    dispatch({ type: 'INPUT_ACCEPTED_EARLY', atMs: press.ts })
  }

  function forget(): void {
    if (waiting === null) return
    waiting = null
    microphone.forget()
    dispatch({ type: 'TOAST_DISMISSED', atMs: context.now() })
  }

  function release(event: HotkeyGestureEvent, { press, gestures }: Waiting): void {
    if (gestures.some(({ type }) => type === 'shortcut_up')) return
    if (event.ts - press.ts < HOLD_TAP_GATE_MS) {
      forget()
      dispatch({ type: 'INPUT_REJECTED', atMs: event.ts })
      return
    }
    microphone.end()
    gestures.push(event)
  }

  return {
    forget,
    receive(event) {
      if (waiting === null) {
        if (event.type !== 'shortcut_down' || !isVoiceInputBusy(getState()) || !options.canRecord()) return false
        begin(event)
        return true
      }
      switch (event.type) {
        case 'shortcut_down':
          dispatch({ type: 'INPUT_REJECTED', atMs: event.ts })
          return true
        case 'shortcut_up':
          release(event, waiting)
          return true
        case 'shortcut_cancelled':
          forget()
          return true
        case 'mode_toggle':
          waiting.gestures.push(event)
          return true
        default:
          return false
      }
    },
    goOn() {
      if (waiting === null) return
      const { press, sessionId, gestures, hasBegun } = waiting
      if (hasBegun) {
        // A take can only be ended once it has heard something.
        if (getState().session.kind === 'preparing_hold') return
        waiting = null
        gestures.forEach(inputs.handleHotkeyGesture)
      } else if (canStartVoiceInput(getState())) {
        waiting.hasBegun = true
        if (press.appName !== undefined) options.setFrontmostApp(press.appName, press.bundleId)
        if (!inputs.handleFnDown(press.ts, press.slot, press.activationTimestamp, sessionId)) forget()
      }
    },
  }
}
