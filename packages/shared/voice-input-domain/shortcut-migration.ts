import {
  areShortcutChordsEqual,
  DEFAULT_ASSISTANT_SHORTCUT,
  DEFAULT_DICTATION_SHORTCUT,
  readShortcutKeyList,
  type ShortcutKeyboard,
  type ShortcutSpecInput,
  type ShortcutSpecOptions,
  type ShortcutSpecRejectionReason,
  type VoiceInputActivationShortcut,
  type VoiceInputShortcutSlots,
  validateShortcutSpec,
} from './shortcut-chord'

/** Settings once told the left modifier from the right one. */
const LEGACY_SIDE_MODIFIER_FOLD_MAP: ReadonlyMap<unknown, string> = new Map(
  ['control', 'option', 'shift', 'command'].flatMap((key) => [
    [`left_${key}`, key],
    [`right_${key}`, key],
  ]),
)

type DictationMigrationStatus = 'unchanged' | 'migrated' | 'fallback'
type AssistantMigrationStatus = DictationMigrationStatus | 'defaulted' | 'cleared_conflict'

export interface ShortcutMigrationResult {
  readonly slots: VoiceInputShortcutSlots
  readonly dictationStatus: DictationMigrationStatus
  readonly assistantStatus: AssistantMigrationStatus
  readonly dictationFallbackReason?: ShortcutSpecRejectionReason
  readonly assistantFallbackReason?: ShortcutSpecRejectionReason
}

export interface LegacyShortcutSlots {
  readonly dictationShortcut?: unknown
  /** The only slot there was before the assistant had its own. */
  readonly activationShortcut?: unknown
  readonly assistantShortcut?: unknown
}

type SlotMigration =
  | { readonly status: 'unchanged' | 'migrated'; readonly chord: VoiceInputActivationShortcut }
  | { readonly status: 'fallback'; readonly reason: ShortcutSpecRejectionReason }

function isTextList(value: unknown): value is readonly string[] {
  return Array.isArray(value) && value.every((item) => typeof item === 'string')
}

export function isShortcutSpecInput(value: unknown): value is ShortcutSpecInput {
  if (Array.isArray(value)) return isTextList(value)
  return typeof value === 'object' && value !== null && 'keys' in value && isTextList(value.keys)
}

function migrateSingleSlotInput(input: unknown, options: ShortcutSpecOptions): SlotMigration {
  if (!isShortcutSpecInput(input)) return { status: 'fallback', reason: 'unsupported_key' }
  const keys = readShortcutKeyList(input)
  const folded = keys.map((key) => LEGACY_SIDE_MODIFIER_FOLD_MAP.get(key) ?? key)
  const validation = validateShortcutSpec(folded, options)
  if (!validation.valid) return { status: 'fallback', reason: validation.reason }
  const { chord } = validation
  return { status: areShortcutChordsEqual({ keys }, chord) ? 'unchanged' : 'migrated', chord }
}

function migrateDictationSlot(input: LegacyShortcutSlots, keyboard: ShortcutKeyboard): SlotMigration {
  const raw = input.dictationShortcut === undefined ? input.activationShortcut : input.dictationShortcut
  if (raw === undefined) return { status: 'unchanged', chord: DEFAULT_DICTATION_SHORTCUT }
  return migrateSingleSlotInput(raw, keyboard)
}

/** Reads shortcuts from any version. It never throws: an unreadable slot gets its default. */
export function migrateLegacyShortcutSlots(
  input: LegacyShortcutSlots,
  keyboard: ShortcutKeyboard = {},
): ShortcutMigrationResult {
  const dictation = migrateDictationSlot(input, keyboard)
  const dictationShortcut = dictation.status === 'fallback' ? DEFAULT_DICTATION_SHORTCUT : dictation.chord
  const dictationResult = {
    dictationStatus: dictation.status,
    ...(dictation.status === 'fallback' && { dictationFallbackReason: dictation.reason }),
  }
  const isDefaultTaken = areShortcutChordsEqual(dictationShortcut, DEFAULT_ASSISTANT_SHORTCUT)
  const assistantDefault = isDefaultTaken ? null : DEFAULT_ASSISTANT_SHORTCUT

  if (input.assistantShortcut === null) {
    return { slots: { dictationShortcut, assistantShortcut: null }, ...dictationResult, assistantStatus: 'unchanged' }
  }
  if (input.assistantShortcut === undefined) {
    const assistantStatus = isDefaultTaken ? 'cleared_conflict' : 'defaulted'
    return { slots: { dictationShortcut, assistantShortcut: assistantDefault }, ...dictationResult, assistantStatus }
  }
  const assistant = migrateSingleSlotInput(input.assistantShortcut, { ...keyboard, otherSlot: dictationShortcut })
  return {
    slots: {
      dictationShortcut,
      assistantShortcut: assistant.status === 'fallback' ? assistantDefault : assistant.chord,
    },
    ...dictationResult,
    assistantStatus: assistant.status,
    ...(assistant.status === 'fallback' && { assistantFallbackReason: assistant.reason }),
  }
}
