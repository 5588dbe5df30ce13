/*
 * Works out which two chords hold after a patch, or throws before anything is changed. Each chord
 * in the patch is checked alone, then merged with the current ones, and then the pair is checked
 * together. The coordinator calls this twice for an update: on its cache, to refuse early, and on
 * the loaded settings, to get the chords it saves.
 */
import type { VoiceInputSettingsPatch } from '#shared/ipc/voice-input'
import {
  areShortcutChordsEqual,
  type ShortcutKeyboard,
  type ShortcutSlotId,
  type ShortcutSpecRejectionReason,
  type VoiceInputActivationShortcut,
  type VoiceInputShortcutSlots,
  validateShortcutSlotPair,
  validateShortcutSpec,
} from '#shared/voice-input-domain/shortcut-chord'

/** A requested chord that is not allowed; the page explains why by the code. */
export class VoiceInputShortcutValidationError extends Error {
  constructor(
    readonly slot: ShortcutSlotId,
    readonly code: ShortcutSpecRejectionReason,
  ) {
    // Only a clash between the two slots is named in the message; for other reasons the caller has
    // to read the code.
    const detail = code === 'duplicate_slot_conflict' ? ` (${code})` : ''
    super(`Invalid voice input activation shortcut${detail}.`)
    this.name = 'VoiceInputShortcutValidationError'
  }
}

export function isVoiceInputShortcutValidationError(error: unknown): error is VoiceInputShortcutValidationError {
  return error instanceof VoiceInputShortcutValidationError
}

/** The chords of a patch as a page sends them; `activationShortcut` is an older name of the dictation chord. */
type ShortcutPatch = Pick<VoiceInputSettingsPatch, 'dictationShortcut' | 'activationShortcut' | 'assistantShortcut'>
type KeyList = NonNullable<ShortcutPatch['dictationShortcut']>

/**
 * Undefined means that the patch does not mention the chord, and it stays undefined so that the
 * caller can fall back to the current one.
 */
function readChord(slot: ShortcutSlotId, keys: KeyList | undefined): VoiceInputActivationShortcut | undefined {
  if (keys === undefined) return undefined
  const validation = validateShortcutSpec(keys)
  if (!validation.valid) throw new VoiceInputShortcutValidationError(slot, validation.reason)
  return validation.chord
}

/** The chords after the patch; throws when one of them is invalid. */
export function resolvePatchedShortcutSlots(
  base: VoiceInputShortcutSlots,
  patch: ShortcutPatch,
  keyboard: ShortcutKeyboard,
): VoiceInputShortcutSlots {
  const { dictationShortcut, activationShortcut, assistantShortcut } = patch
  // The current chords are returned unchecked, so a patch about something else, such as the
  // language, cannot fail because of them.
  if (dictationShortcut === undefined && activationShortcut === undefined && assistantShortcut === undefined) {
    return { dictationShortcut: base.dictationShortcut, assistantShortcut: base.assistantShortcut }
  }
  const dictation = readChord('dictation', dictationShortcut)
  // Read for the dictation slot as well, so an error under the older name points to the same slot.
  const activation = readChord('dictation', activationShortcut)
  // Sending both names is allowed as long as they mean the same chord.
  if (dictation !== undefined && activation !== undefined && !areShortcutChordsEqual(dictation, activation)) {
    throw new Error('Conflicting dictationShortcut and activationShortcut in voice input settings patch.')
  }
  // Null and undefined differ: null removes the assistant's chord, undefined keeps it. That is why
  // the merge below tests for undefined and does not use ??, which would bring a removed chord
  // back.
  const assistant = assistantShortcut === null ? null : readChord('assistant', assistantShortcut)
  const slots = {
    dictationShortcut: dictation ?? activation ?? base.dictationShortcut,
    assistantShortcut: assistant === undefined ? base.assistantShortcut : assistant,
  }
  // Checked after the merge, because a new chord that is valid alone may clash with the one that
  // was kept.
  const pair = validateShortcutSlotPair(slots, keyboard)
  if (!pair.valid) throw new VoiceInputShortcutValidationError(pair.slot, pair.reason)
  return pair.slots
}
