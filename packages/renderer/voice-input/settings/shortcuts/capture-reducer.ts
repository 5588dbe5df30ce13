/*
 * Decides how the capture and save state changes for each action and which effects follow, without
 * performing any itself. At most one capture is active across the slots, while each slot has its
 * own phase and save counter. A capture runs from the start, through a wait if a cancel is in
 * flight, to the request, its stream events and its reply, and then to the save. Capture and save
 * epochs tag this work, so results of abandoned work can be told apart and dropped.
 */
import { assertNever } from '#shared/state/assert-never'
import {
  SHORTCUT_SLOT_IDS,
  SHORTCUT_SPEC_REJECTION_REASONS,
  type ShortcutSlotId,
} from '#shared/voice-input-domain/shortcut-chord'
import {
  type ShortcutCaptureAction as Action,
  type ActiveShortcutCapture,
  type ShortcutCaptureEffect as Effect,
  PLAIN_IDLE,
  type ShortcutCaptureTransition,
  type ShortcutProblem,
  type ShortcutSlotCaptureState,
  type ShortcutToSave,
  type ShortcutCaptureUiState as State,
} from './capture-state'

type ActionOf<Type extends Action['type']> = Extract<Action, { type: Type }>

const CLEAR_SIBLING: Effect = { type: 'clear_pending_sibling' }
const DETACH: Effect = { type: 'detach_stream' }
/**
 * Needed when a capture is broken off from this side. One that ended with a chord or a
 * cancellation from the core just needs DETACH.
 */
const CANCEL: Effect = { type: 'cancel_native_capture' }

const step = (state: State, ...effects: Effect[]): ShortcutCaptureTransition => ({ state, effects })

/**
 * Merges one level deep: a given uiState replaces the old one whole, and the other slot keeps its
 * object.
 */
function withSlot(state: State, slot: ShortcutSlotId, change: Partial<ShortcutSlotCaptureState>): State {
  return { ...state, slots: { ...state.slots, [slot]: { ...state.slots[slot], ...change } } }
}

/**
 * Remembers the stream's id so that its late events are ignored even if the same slot is captured
 * again. A capture that has received no event has no id to remember. The set is copied, since the
 * previous state must stay unchanged.
 */
function retireCapture(state: State): State {
  const id = state.activeCapture?.streamCaptureId
  const retiredCaptureIds = id ? new Set(state.retiredCaptureIds).add(id) : state.retiredCaptureIds
  return { ...state, activeCapture: null, retiredCaptureIds }
}

/** Ends the active capture without a chord, which makes all of its results stale. */
function abandonCapture(state: State): State {
  const { activeCapture } = state
  const next = { ...retireCapture(state), captureEpoch: state.captureEpoch + 1 }
  return activeCapture === null ? next : withSlot(next, activeCapture.slot, { uiState: PLAIN_IDLE })
}

/**
 * The sequence grows with each feedback, so the same problem occurring twice still gives two
 * distinct values.
 */
function issueFeedback(state: State, problem: ShortcutProblem, shortcutSignature: string) {
  const sequence = state.feedbackSequence + 1
  return { next: { ...state, feedbackSequence: sequence }, feedback: { ...problem, sequence, shortcutSignature } }
}

function failSlot(state: State, slot: ShortcutSlotId, problem: ShortcutProblem, shortcutSignature: string): State {
  const { next, feedback } = issueFeedback(state, problem, shortcutSignature)
  return withSlot(next, slot, { uiState: { phase: 'idle', feedback }, pendingCaptureCompletion: null })
}

/** Puts the slot into the saving phase and adds the save to the given effects. */
function save(
  { state, effects }: ShortcutCaptureTransition,
  persist: ShortcutToSave,
  shortcutSignature: string,
  saveEpoch = state.slots[persist.slot].saveEpoch + 1,
): ShortcutCaptureTransition {
  const uiState = { phase: 'saving', pendingShortcut: persist.shortcut } as const
  // By default the epoch is one above the slot's last: after save 4 comes 5, and a late result of
  // 4 is ignored. A chord the stream has already reported passes in the epoch reserved for it.
  const next = withSlot(state, persist.slot, { uiState, saveEpoch, pendingCaptureCompletion: null })
  return step(next, ...effects, { type: 'persist_slot', persist, saveEpoch, shortcutSignature })
}

/**
 * The slot alone is not enough, because a cancelled capture may be followed by another one of the
 * same slot.
 */
function findCapture(
  { activeCapture }: State,
  ref: { slot: ShortcutSlotId; captureEpoch: number },
): ActiveShortcutCapture | null {
  return activeCapture?.slot === ref.slot && activeCapture.captureEpoch === ref.captureEpoch ? activeCapture : null
}

/**
 * A save blocks its own slot only; the other can still be changed.
 */
const canChange = (state: State, slot: ShortcutSlotId) =>
  state.isCaptureReady && state.slots[slot].uiState.phase !== 'saving'

function cancelCapture(state: State): ShortcutCaptureTransition {
  return state.activeCapture === null
    ? step(state, CLEAR_SIBLING)
    : step(abandonCapture(state), CLEAR_SIBLING, DETACH, CANCEL)
}

/**
 * Losing readiness cancels a running capture but leaves a running save alone. Regaining it does
 * not resume anything.
 */
function changeReadiness(state: State, isCaptureReady: boolean): ShortcutCaptureTransition {
  if (isCaptureReady === state.isCaptureReady) return step(state)
  const next = { ...state, isCaptureReady }
  return isCaptureReady || state.activeCapture === null ? step(next) : cancelCapture(next)
}

function startCapture(state: State, action: ActionOf<'start_capture_requested'>): ShortcutCaptureTransition {
  const { slot, shortcutSignature } = action
  // Starting the slot that is already being captured leaves that capture running instead of
  // beginning again.
  if (!canChange(state, slot) || state.activeCapture?.slot === slot) return step(state, CLEAR_SIBLING)
  if (!action.hasCaptureBridge) {
    return step(failSlot(state, slot, { kind: 'error', code: 'capture_failed' }, shortcutSignature), CLEAR_SIBLING)
  }
  // Covers a cancel issued earlier that has not returned as well as the one this very step issues
  // for the active capture.
  const awaitingCancel = state.activeCapture !== null || action.hasPendingCancel
  // With capture 3 active, the cancel below raises the counter to 4 and this sets the same 4. With
  // none active, this line alone moves it on.
  const captureEpoch = state.captureEpoch + 1
  const cancelled = cancelCapture(state)
  const activeCapture = { slot, captureEpoch, shortcutSignature, streamCaptureId: null, awaitingCancel }
  const next = withSlot({ ...cancelled.state, captureEpoch, activeCapture }, slot, {
    uiState: { phase: 'capturing', previewKeys: [], feedback: null },
    pendingCaptureCompletion: null,
  })
  // The cancel effects must come first, so that the wait finds the new cancel already in flight.
  return step(next, ...cancelled.effects, {
    type: awaitingCancel ? 'wait_for_pending_cancel' : 'invoke_capture_rpc',
    slot,
    captureEpoch,
  })
}

function continueAfterCancel(
  state: State,
  { slot, captureEpoch }: ActionOf<'pending_cancel_drained'>,
): ShortcutCaptureTransition {
  const capture = findCapture(state, { slot, captureEpoch })
  // While waiting, the capture may have been cancelled or replaced, and then nothing is requested.
  // Clearing awaitingCancel below keeps a second drained action from requesting it twice.
  if (!state.isCaptureReady || !capture?.awaitingCancel) return step(state)
  return step(
    { ...state, activeCapture: { ...capture, awaitingCancel: false } },
    { type: 'invoke_capture_rpc', slot, captureEpoch },
  )
}

function followStream(last: State, { slot, captureEpoch, event }: ActionOf<'stream_event'>): ShortcutCaptureTransition {
  const capture = findCapture(last, { slot, captureEpoch })
  if (capture === null || last.retiredCaptureIds.has(event.captureId) || event.slot !== slot) return step(last)
  const { streamCaptureId, shortcutSignature } = capture
  // A cancellation before any other event may belong to an earlier capture; the request's own failure ends this one.
  if (event.type === 'capture_cancelled') {
    // The core has already ended this capture, so no native cancel is sent.
    return event.captureId === streamCaptureId ? step(abandonCapture(last), CLEAR_SIBLING, DETACH) : step(last)
  }
  if (streamCaptureId !== null && streamCaptureId !== event.captureId) return step(last)

  // The first accepted event ties the capture to its id. After 'capture-1', events of 'capture-0'
  // are dropped by the check above.
  const state = { ...last, activeCapture: { ...capture, streamCaptureId: event.captureId } }
  const { uiState } = state.slots[slot]
  if (uiState.phase !== 'capturing') return step(state)
  switch (event.type) {
    case 'capture_preview': {
      // Releasing the keys keeps a rejection readable; pressing new ones clears it.
      const feedback = event.keys.length === 0 ? uiState.feedback : null
      return step(withSlot(state, slot, { uiState: { ...uiState, previewKeys: event.keys, feedback } }))
    }
    case 'capture_rejected': {
      // The capture stays active after a rejection, so another chord can be tried at once.
      const { next, feedback } = issueFeedback(state, { kind: 'rejection', reason: event.reason }, shortcutSignature)
      return step(withSlot(next, slot, { uiState: { ...uiState, previewKeys: [], feedback } }))
    }
    case 'capture_completed': {
      // Shows the chord as saving and reserves the save's epoch, say 1 after 0, but persists
      // nothing yet. The request's reply supplies the chord that settleCapture saves.
      const saveEpoch = state.slots[slot].saveEpoch + 1
      const next = withSlot(retireCapture(state), slot, {
        uiState: { phase: 'saving', pendingShortcut: event.shortcut },
        saveEpoch,
        pendingCaptureCompletion: { captureEpoch, saveEpoch, shortcutSignature },
      })
      return step(next, CLEAR_SIBLING, DETACH)
    }
  }
}

function settleCapture(
  state: State,
  { slot, captureEpoch, outcome }: ActionOf<'capture_rpc_settled'>,
): ShortcutCaptureTransition {
  // Shared ending for both orders of arrival: an error becomes feedback on the slot, a chord
  // becomes a save.
  function conclude(from: ShortcutCaptureTransition, signature: string, saveEpoch?: number): ShortcutCaptureTransition {
    if (outcome.kind === 'error') return { ...from, state: failSlot(from.state, slot, outcome, signature) }
    return save(from, { slot, shortcut: outcome.shortcut }, signature, saveEpoch)
  }
  const { pendingCaptureCompletion: completion, saveEpoch } = state.slots[slot]
  // The stream reported the chord before this reply. Both epochs must still match, and the
  // reserved one is reused so that the chord counts as a single save.
  if (completion?.captureEpoch === captureEpoch && completion.saveEpoch === saveEpoch) {
    return conclude(step(state), completion.shortcutSignature, saveEpoch)
  }
  const capture = findCapture(state, { slot, captureEpoch })
  // Replies of cancelled or replaced captures end here, so their errors are not shown.
  if (capture === null) return step(state)
  // The reply came before any completion event, so the stream still has to be detached.
  return conclude(step(retireCapture(state), CLEAR_SIBLING, DETACH), capture.shortcutSignature)
}

function saveDirectly(
  state: State,
  { persist, shortcutSignature }: ActionOf<'direct_save_requested'>,
): ShortcutCaptureTransition {
  if (!canChange(state, persist.slot)) return step(state, CLEAR_SIBLING)
  // Ends a capture in either slot, since its chord could otherwise be saved after this one.
  const cancelled = cancelCapture(state)
  return save(
    step(cancelled.state, ...cancelled.effects, { type: 'focus_trigger', slot: persist.slot }),
    persist,
    shortcutSignature,
  )
}

function settleSave(state: State, { slot, saveEpoch, shortcutSignature, result }: ActionOf<'save_settled'>): State {
  // A newer save or an unmount has raised the epoch, and the older result must not end the newer
  // saving phase.
  if (saveEpoch !== state.slots[slot].saveEpoch) return state
  if (result.success) return withSlot(state, slot, { uiState: PLAIN_IDLE, pendingCaptureCompletion: null })
  const { code } = result.error
  // Codes that are known rejection reasons become rejections; the rest are passed on as errors.
  const reason = SHORTCUT_SPEC_REJECTION_REASONS.find((known) => known === code)
  return failSlot(state, slot, reason ? { kind: 'rejection', reason } : { kind: 'error', code }, shortcutSignature)
}

function unmount(state: State): ShortcutCaptureTransition {
  // Raising each slot's save epoch below makes the results of running saves stale. The saves
  // themselves are not stopped.
  let next = abandonCapture(state)
  for (const slot of SHORTCUT_SLOT_IDS) {
    next = withSlot(next, slot, {
      uiState: PLAIN_IDLE,
      saveEpoch: state.slots[slot].saveEpoch + 1,
      pendingCaptureCompletion: null,
    })
  }
  return step(next, CLEAR_SIBLING, DETACH, ...(state.activeCapture === null ? [] : [CANCEL]))
}

/** Capturing and saving the chords of both shortcut fields. */
export function reduceShortcutCaptureUi(state: State, action: Action): ShortcutCaptureTransition {
  switch (action.type) {
    case 'readiness_changed':
      return changeReadiness(state, action.isCaptureReady)
    case 'start_capture_requested':
      return startCapture(state, action)
    case 'pending_cancel_drained':
      return continueAfterCancel(state, action)
    case 'stream_event':
      return followStream(state, action)
    case 'capture_rpc_settled':
      return settleCapture(state, action)
    case 'direct_save_requested':
      return saveDirectly(state, action)
    case 'save_settled':
      return step(settleSave(state, action))
    case 'cancel_capture_requested': {
      // Without a target slot, whichever capture is active gets cancelled. With one, a capture of
      // the other slot goes on.
      const isOtherSlot = action.targetSlot !== undefined && action.targetSlot !== state.activeCapture?.slot
      return isOtherSlot ? step(state, CLEAR_SIBLING) : cancelCapture(state)
    }
    case 'unmounted':
      return unmount(state)
    default:
      return assertNever(action)
  }
}
