/*
 * Carries out what the capture reducer decides, using the desktop bridge and the save callback. A
 * dispatched action yields a new state and effects; runEffect performs them and dispatches their
 * results as further actions. Those results carry the slot and epoch they were started with, which
 * lets the reducer recognise stale ones. The subscription, the deferred blur and the cancel in
 * flight are kept in this closure, outside the reducer's state.
 */
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { assertNever } from '#shared/state/assert-never'
import { createEffectLoop } from '#shared/state/effect-loop'
import type { ShortcutSlotId } from '#shared/voice-input-domain/shortcut-chord'
import { reduceShortcutCaptureUi } from './capture-reducer'
import {
  createShortcutCaptureUiState,
  type ShortcutCaptureEffect,
  type ShortcutCaptureOutcome,
  type ShortcutSaveResult,
  type ShortcutToSave,
} from './capture-state'
import { deferBlurToSiblingControl } from './sibling-blur'

export type CaptureBridge = Pick<
  DesktopBridge['voiceInput'],
  'captureActivationShortcut' | 'cancelActivationShortcutCapture' | 'onShortcutCaptureEvent'
>

interface ShortcutCaptureControllerOptions {
  /** Absent in an ordinary browser. */
  readonly bridge: CaptureBridge | undefined
  /**
   * Seeds the initial state only. Later changes have to be dispatched as `readiness_changed`.
   */
  readonly isCaptureReady: boolean
  /**
   * Has to resolve for a refused save as well, because the result is what ends the slot's saving
   * phase.
   */
  saveShortcut(change: ShortcutToSave): Promise<ShortcutSaveResult>
  focusTrigger(slot: ShortcutSlotId): void
}

/** Runs the capture reducer against the core. After `unmounted` the reducer drops every late result. */
export function createShortcutCaptureController(options: ShortcutCaptureControllerOptions) {
  const { bridge, saveShortcut, focusTrigger } = options
  const loop = createEffectLoop({
    initial: createShortcutCaptureUiState(options.isCaptureReady),
    reduce: reduceShortcutCaptureUi,
    run: runEffect,
  })
  const { dispatch } = loop
  let detachStream: (() => void) | undefined
  let cancelDeferredBlur: (() => void) | undefined
  // The newest cancel still in flight, or null.
  let pendingCancel: Promise<void> | null = null

  function cancelNativeCapture(): void {
    // A failed cancel counts as returned; the next capture then reports whatever is wrong.
    const settle = () => {
      // If cancel B starts while A is in flight, A's return leaves B's promise in place, so a new
      // capture still waits for B.
      if (pendingCancel === own) pendingCancel = null
    }
    const own: Promise<void> = Promise.resolve(bridge?.cancelActivationShortcutCapture()).then(settle, settle)
    pendingCancel = own
  }

  async function capture(slot: ShortcutSlotId, captureEpoch: number): Promise<void> {
    detachStream?.()
    // Subscribed first, so that no event of the new capture is missed.
    detachStream = bridge?.onShortcutCaptureEvent((event) =>
      dispatch({ type: 'stream_event', slot, captureEpoch, event }),
    )
    // A missing bridge and a rejected request both give undefined here and are reported as
    // 'capture_failed'. A failed reply keeps its own code.
    const reply = await bridge?.captureActivationShortcut(slot).catch(() => undefined)
    const outcome: ShortcutCaptureOutcome = reply?.success
      ? { kind: 'captured', shortcut: reply.data }
      : { kind: 'error', code: reply?.error.code ?? 'capture_failed' }
    dispatch({ type: 'capture_rpc_settled', slot, captureEpoch, outcome })
  }

  function runEffect(effect: ShortcutCaptureEffect): void {
    switch (effect.type) {
      case 'clear_pending_sibling':
        cancelDeferredBlur?.()
        break
      case 'detach_stream':
        detachStream?.()
        detachStream = undefined
        break
      case 'cancel_native_capture':
        cancelNativeCapture()
        break
      case 'focus_trigger':
        focusTrigger(effect.slot)
        break
      case 'wait_for_pending_cancel':
        // The reducer lists the native cancel before this effect, so pendingCancel is already set.
        // If the cancel has returned meanwhile, null resolves at once and the capture still goes
        // on.
        void Promise.resolve(pendingCancel).then(() => dispatch({ ...effect, type: 'pending_cancel_drained' }))
        break
      case 'invoke_capture_rpc':
        void capture(effect.slot, effect.captureEpoch)
        break
      case 'persist_slot': {
        // The epoch and signature travel through the save unchanged, so the result can be matched
        // to the save that asked for it.
        const { persist, saveEpoch, shortcutSignature } = effect
        void saveShortcut(persist).then((result) =>
          dispatch({ type: 'save_settled', slot: persist.slot, saveEpoch, shortcutSignature, result }),
        )
        break
      }
      default:
        assertNever(effect)
    }
  }

  const cancel = (targetSlot: ShortcutSlotId) => dispatch({ type: 'cancel_capture_requested', targetSlot })
  return {
    ...loop,
    cancel,
    start(slot: ShortcutSlotId, shortcutSignature: string): void {
      // Read at the moment of the start, since the reducer cannot see the bridge or the promise.
      const facts = { hasCaptureBridge: bridge !== undefined, hasPendingCancel: pendingCancel !== null }
      dispatch({ type: 'start_capture_requested', slot, shortcutSignature, ...facts })
    },
    /** Losing the focus ends a capture. A click on a neighbouring control is handled first. */
    blur(slot: ShortcutSlotId, isSiblingPressed: boolean): void {
      // The blur of a slot that is not being captured must not end a capture in the other one.
      if (loop.getState().activeCapture?.slot !== slot) return
      cancelDeferredBlur?.()
      if (isSiblingPressed) cancelDeferredBlur = deferBlurToSiblingControl(() => cancel(slot))
      else cancel(slot)
    },
  }
}
