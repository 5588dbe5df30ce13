export const SHORTCUT_SLOT_IDS = ['dictation', 'assistant'] as const
export type ShortcutSlotId = (typeof SHORTCUT_SLOT_IDS)[number]

export const SHORTCUT_FN_KEY = 'fn'
export const SHORTCUT_SPACE_KEY = 'space'

/** Modifiers that count whichever side of the keyboard they are on, in the order a chord lists them. */
export const SHORTCUT_AGNOSTIC_MODIFIER_KEYS = ['control', 'option', 'shift', 'command'] as const
type AgnosticModifierKey = (typeof SHORTCUT_AGNOSTIC_MODIFIER_KEYS)[number]

const LETTER_KEYS = [
  ...(['key_a', 'key_b', 'key_c', 'key_d', 'key_e', 'key_f', 'key_g', 'key_h', 'key_i', 'key_j', 'key_k'] as const),
  ...(['key_l', 'key_m', 'key_n', 'key_o', 'key_p', 'key_q', 'key_r', 'key_s', 'key_t', 'key_u', 'key_v'] as const),
  ...(['key_w', 'key_x', 'key_y', 'key_z'] as const),
] as const
const DIGIT_KEYS = [
  ...(['digit_0', 'digit_1', 'digit_2', 'digit_3', 'digit_4'] as const),
  ...(['digit_5', 'digit_6', 'digit_7', 'digit_8', 'digit_9'] as const),
] as const
/** Function keys that no keyboard uses for anything else, so they may form a chord alone. */
export const SHORTCUT_STANDALONE_FUNCTION_KEYS = ['f13', 'f14', 'f15', 'f16', 'f17', 'f18', 'f19', 'f20'] as const
const FUNCTION_KEYS = [
  ...(['f1', 'f2', 'f3', 'f4', 'f5', 'f6', 'f7', 'f8', 'f9', 'f10', 'f11', 'f12'] as const),
  ...SHORTCUT_STANDALONE_FUNCTION_KEYS,
] as const

export const SHORTCUT_PRIMARY_KEYS = [...LETTER_KEYS, ...DIGIT_KEYS, SHORTCUT_SPACE_KEY, ...FUNCTION_KEYS] as const
export const SHORTCUT_KEYS = [SHORTCUT_FN_KEY, ...SHORTCUT_AGNOSTIC_MODIFIER_KEYS, ...SHORTCUT_PRIMARY_KEYS] as const
export type ShortcutKey = (typeof SHORTCUT_KEYS)[number]

/** A chord. One that passed validation lists its modifiers first, in their fixed order, each key once. */
export interface VoiceInputActivationShortcut {
  readonly keys: readonly ShortcutKey[]
}

export interface VoiceInputShortcutSlots {
  readonly dictationShortcut: VoiceInputActivationShortcut
  /** Null while the assistant slot is switched off. */
  readonly assistantShortcut: VoiceInputActivationShortcut | null
}

export const DEFAULT_DICTATION_SHORTCUT: VoiceInputActivationShortcut = { keys: ['fn'] }
export const DEFAULT_ASSISTANT_SHORTCUT: VoiceInputActivationShortcut = { keys: ['fn', 'space'] }
export const DEFAULT_VOICE_INPUT_SHORTCUT_SLOTS: VoiceInputShortcutSlots = {
  dictationShortcut: DEFAULT_DICTATION_SHORTCUT,
  assistantShortcut: DEFAULT_ASSISTANT_SHORTCUT,
}

/** Also spoken by the key listener and shown by pages. */
export const SHORTCUT_SPEC_REJECTION_REASONS = [
  'unsupported_key',
  'missing_modifier',
  'fn_combo_not_supported',
  'multiple_ordinary_keys',
  'too_many_keys',
  'single_modifier_not_allowed',
  'reserved_shortcut',
  'duplicate_slot_conflict',
] as const
export type ShortcutSpecRejectionReason = (typeof SHORTCUT_SPEC_REJECTION_REASONS)[number]

const KEY_SET: ReadonlySet<unknown> = new Set(SHORTCUT_KEYS)
const MODIFIER_SET: ReadonlySet<unknown> = new Set([SHORTCUT_FN_KEY, ...SHORTCUT_AGNOSTIC_MODIFIER_KEYS])
const STANDALONE_SET: ReadonlySet<unknown> = new Set(SHORTCUT_STANDALONE_FUNCTION_KEYS)

/** With Shift alone these type a character. */
const SHIFT_RESERVED_PRIMARY_KEY_SET: ReadonlySet<ShortcutKey> = new Set([
  ...LETTER_KEYS,
  ...DIGIT_KEYS,
  SHORTCUT_SPACE_KEY,
])
/** With Command alone, and on a PC with Control, these are what every application understands: copy, paste, quit, close and the like. */
const COMMAND_RESERVED_PRIMARY_KEY_SET: ReadonlySet<ShortcutKey> = new Set([
  ...(['key_c', 'key_v', 'key_x', 'key_a', 'key_z', 'key_q', 'key_w', 'key_h', 'key_m'] as const),
  SHORTCUT_SPACE_KEY,
])

export type ShortcutSpecInput = readonly unknown[] | { readonly keys: readonly unknown[] }

export type ShortcutSpecValidation =
  | { readonly valid: true; readonly chord: VoiceInputActivationShortcut }
  | { readonly valid: false; readonly reason: ShortcutSpecRejectionReason }

export type ShortcutSlotPairValidation =
  | { readonly valid: true; readonly slots: VoiceInputShortcutSlots }
  | { readonly valid: false; readonly slot: ShortcutSlotId; readonly reason: ShortcutSpecRejectionReason }

export interface ShortcutKeyboard {
  /** Applications take their commands with Control, as everywhere but on a Mac. */
  readonly isPc?: boolean
}

export interface ShortcutSpecOptions extends ShortcutKeyboard {
  /** The other slot's chord, which this one must not repeat. */
  readonly otherSlot?: VoiceInputActivationShortcut | null
}

function isShortcutKey(value: unknown): value is ShortcutKey {
  return KEY_SET.has(value)
}

function hasKeyList(input: ShortcutSpecInput): input is { readonly keys: readonly unknown[] } {
  return !Array.isArray(input)
}

export function readShortcutKeyList(input: ShortcutSpecInput): readonly unknown[] {
  return hasKeyList(input) ? input.keys : input
}

export function areShortcutChordsEqual(
  left: { readonly keys: readonly unknown[] },
  right: { readonly keys: readonly unknown[] },
): boolean {
  return left.keys.length === right.keys.length && left.keys.every((key, index) => key === right.keys[index])
}

export function areShortcutSlotsEqual(left: VoiceInputShortcutSlots, right: VoiceInputShortcutSlots): boolean {
  if (!areShortcutChordsEqual(left.dictationShortcut, right.dictationShortcut)) return false
  if (left.assistantShortcut === null || right.assistantShortcut === null) {
    return left.assistantShortcut === right.assistantShortcut
  }
  return areShortcutChordsEqual(left.assistantShortcut, right.assistantShortcut)
}

function isReserved(modifier: AgnosticModifierKey, primary: ShortcutKey, isPc: boolean): boolean {
  if (modifier === 'shift') return SHIFT_RESERVED_PRIMARY_KEY_SET.has(primary)
  const isCommand = modifier === 'command' || (isPc && modifier === 'control')
  return isCommand && COMMAND_RESERVED_PRIMARY_KEY_SET.has(primary)
}

/** The keys in their fixed order, or the first rule that the set breaks. */
function orderKeys(
  keys: ReadonlySet<ShortcutKey>,
  isPc: boolean,
): readonly ShortcutKey[] | ShortcutSpecRejectionReason {
  const modifiers = SHORTCUT_AGNOSTIC_MODIFIER_KEYS.filter((key) => keys.has(key))
  const primaries = SHORTCUT_PRIMARY_KEYS.filter((key) => keys.has(key))
  const [modifier] = modifiers
  const [primary] = primaries

  if (keys.has(SHORTCUT_FN_KEY)) {
    if (keys.size === 1) return [SHORTCUT_FN_KEY]
    const isWithSpace = keys.size === 2 && primary === SHORTCUT_SPACE_KEY
    return isWithSpace ? [SHORTCUT_FN_KEY, SHORTCUT_SPACE_KEY] : 'fn_combo_not_supported'
  }
  if (modifier === undefined) {
    return primaries.length === 1 && STANDALONE_SET.has(primary) ? primaries : 'missing_modifier'
  }
  if (primaries.length > 1) return 'multiple_ordinary_keys'
  if (modifiers.length === SHORTCUT_AGNOSTIC_MODIFIER_KEYS.length) return 'too_many_keys'
  if (modifiers.length === 1) {
    if (primary === undefined) return 'single_modifier_not_allowed'
    if (isReserved(modifier, primary, isPc)) return 'reserved_shortcut'
  }
  return [...modifiers, ...primaries]
}

export function validateShortcutSpec(
  input: ShortcutSpecInput,
  { otherSlot, isPc = false }: ShortcutSpecOptions = {},
): ShortcutSpecValidation {
  const keys = readShortcutKeyList(input)
  if (!keys.every(isShortcutKey)) return { valid: false, reason: 'unsupported_key' }

  const ordered = orderKeys(new Set(keys), isPc)
  if (typeof ordered === 'string') return { valid: false, reason: ordered }

  const chord = { keys: ordered }
  if (otherSlot && areShortcutChordsEqual(otherSlot, chord)) return { valid: false, reason: 'duplicate_slot_conflict' }
  return { valid: true, chord }
}

export function validateShortcutSlotPair(
  slots: { readonly dictationShortcut: ShortcutSpecInput; readonly assistantShortcut: ShortcutSpecInput | null },
  keyboard: ShortcutKeyboard = {},
): ShortcutSlotPairValidation {
  const dictation = validateShortcutSpec(slots.dictationShortcut, keyboard)
  if (!dictation.valid) return { valid: false, slot: 'dictation', reason: dictation.reason }
  const dictationShortcut = dictation.chord
  if (slots.assistantShortcut === null) return { valid: true, slots: { dictationShortcut, assistantShortcut: null } }

  const assistant = validateShortcutSpec(slots.assistantShortcut, { ...keyboard, otherSlot: dictationShortcut })
  if (!assistant.valid) return { valid: false, slot: 'assistant', reason: assistant.reason }
  return { valid: true, slots: { dictationShortcut, assistantShortcut: assistant.chord } }
}

/** Whether the assistant chord is the dictation chord plus Space, so that Space alone turns one into the other. */
export function isAssistantSpaceSupersetOfDictation(
  dictation: VoiceInputActivationShortcut,
  assistant: VoiceInputActivationShortcut | null | undefined,
): boolean {
  if (!assistant || dictation.keys.length === 0) return false
  const withoutSpace = assistant.keys.filter((key) => key !== SHORTCUT_SPACE_KEY)
  if (withoutSpace.length !== assistant.keys.length - 1) return false
  if (![...dictation.keys, ...withoutSpace].every((key) => MODIFIER_SET.has(key))) return false

  const wanted = new Set(dictation.keys)
  const held = new Set(withoutSpace)
  return held.size === wanted.size && withoutSpace.every((key) => wanted.has(key))
}
