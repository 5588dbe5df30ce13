/*
 * Connects the capture controller to React and gives each slot a session with its chord, field
 * state, refs and callbacks. One controller lives as long as the component; readiness and
 * unmounting are dispatched to it, and its state comes back through an external store
 * subscription. The chords come from the settings passed in, so a saved change shows once those
 * settings update. A signature of both chords ties feedback to the chords it was about.
 */
import { type RefObject, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import {
  DEFAULT_ASSISTANT_SHORTCUT,
  DEFAULT_DICTATION_SHORTCUT,
  type ShortcutSlotId,
  type VoiceInputActivationShortcut,
  type VoiceInputShortcutSlots,
} from '#shared/voice-input-domain/shortcut-chord'
import { voiceSettingsStore } from '../voice-input-settings'
import { createShortcutCaptureController } from './capture-controller'
import type { ShortcutCaptureFeedback, ShortcutFieldState, ShortcutToSave } from './capture-state'

export interface ShortcutCaptureSession {
  readonly shortcut: VoiceInputActivationShortcut | null
  readonly defaultShortcut: VoiceInputActivationShortcut
  readonly uiState: ShortcutFieldState
  /** Null once the chords that it was about have been replaced. */
  readonly activeFeedback: ShortcutCaptureFeedback | null
  readonly triggerRef: RefObject<HTMLButtonElement | null>
  /** Holds the trigger and the field's other controls. */
  readonly controlsRef: RefObject<HTMLDivElement | null>
  startCapture(): void
  cancelCapture(): void
  resetShortcut(): void
  clearShortcut(): void
  handleTriggerBlur(next: Element | null): void
}

/**
 * The keys are copied into a new array, so the update does not share one with a default constant.
 * Null means an empty assistant slot, which is why it is written to the assistant field; the row
 * offers clearing only there.
 */
function saveShortcut({ slot, shortcut }: ShortcutToSave) {
  const chord = shortcut && { keys: [...shortcut.keys] }
  return voiceSettingsStore.update(
    slot === 'dictation' && chord !== null ? { dictationShortcut: chord } : { assistantShortcut: chord },
  )
}

function useFieldRefs() {
  return { triggerRef: useRef<HTMLButtonElement>(null), controlsRef: useRef<HTMLDivElement>(null) }
}

export function useShortcutCaptureSessions(
  isCaptureReady: boolean,
  { dictationShortcut, assistantShortcut }: VoiceInputShortcutSlots,
): Record<ShortcutSlotId, ShortcutCaptureSession> {
  // Two fixed calls keep the order of hooks the same on each render.
  const refs = { dictation: useFieldRefs(), assistant: useFieldRefs() }
  // The initializer runs once, so the controller keeps the refs object of the first render. That
  // still works, because useRef returns the same ref objects on later renders and the current
  // element is read only when focus is moved.
  const [controller] = useState(() =>
    createShortcutCaptureController({
      bridge: getDesktopBridge()?.voiceInput,
      isCaptureReady,
      saveShortcut,
      focusTrigger: (slot) => refs[slot].triggerRef.current?.focus(),
    }),
  )
  const { slots } = useSyncExternalStore(controller.subscribe, controller.getState)
  // The controller received only the first readiness value, so later changes must be dispatched.
  useEffect(() => controller.dispatch({ type: 'readiness_changed', isCaptureReady }), [controller, isCaptureReady])
  useEffect(() => () => controller.dispatch({ type: 'unmounted' }), [controller])

  // Covers both chords, so changing either slot makes older feedback in both outdated. JSON writes
  // undefined in an array as null: dictation on Fn with an empty assistant slot gives
  // [["fn"],null].
  const shortcutSignature = JSON.stringify([dictationShortcut.keys, assistantShortcut?.keys])

  // Focus that moved by keyboard has no pointer release to wait for.
  const isPressedSibling = (element: Element | null) =>
    element?.matches(':hover') === true &&
    Object.values(refs).some(({ controlsRef }) => controlsRef.current?.contains(element))

  function toSession(
    slot: ShortcutSlotId,
    shortcut: VoiceInputActivationShortcut | null,
    defaultShortcut: VoiceInputActivationShortcut,
  ): ShortcutCaptureSession {
    const { uiState } = slots[slot]
    // The saving phase has no feedback member, so it has to be ruled out before the read.
    const feedback = uiState.phase === 'saving' ? null : uiState.feedback
    // Reset and clear skip the capture and save directly, with the signature of the chords shown
    // in this render.
    const save = (chord: VoiceInputActivationShortcut | null) =>
      controller.dispatch({ type: 'direct_save_requested', persist: { slot, shortcut: chord }, shortcutSignature })
    return {
      ...refs[slot],
      shortcut,
      defaultShortcut,
      uiState,
      activeFeedback: feedback?.shortcutSignature === shortcutSignature ? feedback : null,
      startCapture: () => controller.start(slot, shortcutSignature),
      cancelCapture: () => controller.cancel(slot),
      resetShortcut: () => save(defaultShortcut),
      clearShortcut: () => save(null),
      handleTriggerBlur: (next) => controller.blur(slot, isPressedSibling(next)),
    }
  }

  return {
    dictation: toSession('dictation', dictationShortcut, DEFAULT_DICTATION_SHORTCUT),
    assistant: toSession('assistant', assistantShortcut, DEFAULT_ASSISTANT_SHORTCUT),
  }
}
