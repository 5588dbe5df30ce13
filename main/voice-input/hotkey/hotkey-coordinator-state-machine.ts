/*
 * Turns one event and the current state into the next state and a list of effects, which are
 * returned as data for the caller to run. A draft starts out as the old state. A stale event
 * leaves it untouched; any other goes through one switch, where the imported transitions rewrite
 * the draft. These cover the listener process, what the listener reports, and the pages that
 * capture or test a chord.
 */
import type { Transition } from '#shared/state/effect-loop'
import type {
  HotkeyCoordinatorEffect,
  HotkeyCoordinatorEvent,
  HotkeyCoordinatorState,
} from './hotkey-coordinator-state'
import { beginCapture, beginProbe, cancelCapture, stopProbe } from './interactive-transitions'
import { applyDaemonEvent } from './listener-event-transitions'
import {
  closeChild,
  confirmSpawn,
  dispose,
  endBackoff,
  endReadyWindow,
  failInput,
  failPolicyWrite,
  failSpawn,
  reconcile,
  rejectSpawn,
  restart,
  waitForKeys,
  wake,
} from './listener-process-transitions'
import { change, type TransitionDraft } from './transition-draft'

/** The reducer for the key listener and for pages that capture or test a chord. */
export function reduceHotkeyCoordinator(
  state: HotkeyCoordinatorState,
  event: HotkeyCoordinatorEvent,
): Transition<HotkeyCoordinatorState, HotkeyCoordinatorEffect> {
  // Both states start as the same object, so a stale event returns the very state that came in,
  // with no effects.
  const draft: TransitionDraft = { previous: state, state, effects: [] }
  if (!isStale(state, event)) applyEvent(draft, event)
  return { state: draft.state, effects: draft.effects }
}

/** Events of an earlier process, or after disposal. Requests still get a refusal. */
function isStale(state: HotkeyCoordinatorState, event: HotkeyCoordinatorEvent): boolean {
  // A caller waits for the answer to these two. Dropped after disposal, a capture's promise would
  // stay pending for ever.
  if (event.type === 'CAPTURE_BEGIN' || event.type === 'PROBE_BEGIN') return false
  // With childProcessId 4, a CHILD_CLOSED of process 3 is dropped. With null, every event that
  // carries a process id is.
  return state.disposed || ('processId' in event && event.processId !== state.childProcessId)
}

function applyEvent(draft: TransitionDraft, event: HotkeyCoordinatorEvent): void {
  switch (event.type) {
    case 'RECONCILE':
      reconcile(draft, event)
      break
    case 'KEYS_TAKEN':
      waitForKeys(draft, event)
      break
    case 'CHILD_SPAWNED':
      confirmSpawn(draft, event)
      break
    case 'CHILD_SPAWN_REJECTED':
      rejectSpawn(draft, event)
      break
    case 'DAEMON_EVENT':
      applyDaemonEvent(draft, event.event)
      break
    case 'CHILD_STDIN_ERROR':
      failInput(draft)
      break
    case 'CHILD_EXITED':
      // The process id is left alone, so the CHILD_CLOSED that follows still passes `isStale` and
      // reaches `closeChild`.
      change(draft, { childRunning: false })
      break
    case 'CHILD_SPAWN_ERROR':
      failSpawn(draft)
      break
    case 'CHILD_CLOSED':
      closeChild(draft, event)
      break
    case 'BACKOFF_TIMER_FIRED':
      endBackoff(draft)
      break
    case 'READY_RESET_TIMER_FIRED':
      endReadyWindow(draft)
      break
    case 'WAKE_OR_FOCUS':
      wake(draft, event)
      break
    case 'RESTART':
      restart(draft)
      break
    case 'CAPTURE_BEGIN':
      beginCapture(draft, event)
      break
    case 'CAPTURE_CANCEL': {
      const { interactive } = draft.state
      // Without an id, the cancel is meant for whatever capture is running. With one, a late
      // cancel cannot end the capture that came after.
      const isMeant =
        event.publicCaptureId === undefined ||
        (interactive.kind === 'capture' && interactive.publicCaptureId === event.publicCaptureId)
      if (isMeant) cancelCapture(draft, event.reason, event)
      break
    }
    case 'PROBE_BEGIN':
      beginProbe(draft, event)
      break
    case 'PROBE_STOP': {
      const { interactive } = draft.state
      // Same rule as for a capture: a stop that names an earlier probe is ignored.
      const isMeant =
        event.probeId === undefined || (interactive.kind === 'probe' && interactive.probeId === event.probeId)
      if (isMeant) stopProbe(draft, event.reason ?? 'stopped', event)
      break
    }
    case 'POLICY_WRITE_FAILED':
      failPolicyWrite(draft)
      break
    case 'DISPOSE':
      dispose(draft)
      break
    default:
      // Stops compiling when an event type is added without a case.
      event satisfies never
  }
}
