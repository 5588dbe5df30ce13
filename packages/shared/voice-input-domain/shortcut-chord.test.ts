import { expect, test } from 'vitest'
import {
  isAssistantSpaceSupersetOfDictation,
  type ShortcutKey,
  validateShortcutSlotPair,
  validateShortcutSpec,
} from './shortcut-chord'
import { migrateLegacyShortcutSlots } from './shortcut-migration'

const keys = (text: string) => text.split(' ').filter(Boolean)
const chord = (text: string) => ({ keys: keys(text) as ShortcutKey[] })

test.each([
  ['option control', 'control option'],
  ['control control key_k', 'control key_k'],
  ['space fn', 'fn space'],
  ['f13', 'f13'],
  ['option key_c', 'option key_c'],
  ['key_a shift control', 'control shift key_a'],
])('%s becomes the chord %s', (input, expected) => {
  expect(validateShortcutSpec(keys(input))).toEqual({ valid: true, chord: chord(expected) })
})

test.each([
  ['left_command key_k', 'unsupported_key'],
  ['', 'missing_modifier'],
  ['space', 'missing_modifier'],
  ['f12', 'missing_modifier'],
  ['fn shift', 'fn_combo_not_supported'],
  ['fn space key_a', 'fn_combo_not_supported'],
  ['control option shift command key_a key_b', 'multiple_ordinary_keys'],
  ['control option shift command key_a', 'too_many_keys'],
  ['control', 'single_modifier_not_allowed'],
  ['shift key_a', 'reserved_shortcut'],
  ['command space', 'reserved_shortcut'],
])('"%s" is refused as %s', (input, reason) => {
  expect(validateShortcutSpec(keys(input))).toEqual({ valid: false, reason })
})

test('on a PC the commands that every application has are reserved with Control, too', () => {
  const refused = { valid: false, reason: 'reserved_shortcut' }
  expect(validateShortcutSpec(keys('control key_v'), { isPc: true })).toEqual(refused)
  expect(validateShortcutSpec(keys('control key_v')).valid).toBe(true)
  expect(validateShortcutSpec(keys('control shift key_v'), { isPc: true }).valid).toBe(true)
  const stored = { dictationShortcut: keys('control key_c') }
  expect(migrateLegacyShortcutSlots(stored, { isPc: true }).slots.dictationShortcut).toEqual(chord('fn'))
})

test('both slots cannot have the same chord', () => {
  const pair = { dictationShortcut: keys('control option'), assistantShortcut: keys('option control') }
  expect(validateShortcutSlotPair(pair)).toEqual({ valid: false, slot: 'assistant', reason: 'duplicate_slot_conflict' })
  expect(validateShortcutSlotPair({ ...pair, assistantShortcut: null }).valid).toBe(true)
})

test.each([
  ['fn', 'fn space', true],
  ['control option', 'option control space', true],
  ['control key_d', 'control space', false],
  ['fn', 'control space', false],
  ['control', 'control option space', false],
  ['fn', 'fn', false],
])('%s turned by Space into %s: %s', (dictation, assistant, expected) => {
  expect(isAssistantSpaceSupersetOfDictation(chord(dictation), chord(assistant))).toBe(expected)
})

test.each([
  {
    stored: {},
    slots: ['fn', 'fn space'],
    statuses: { dictationStatus: 'unchanged', assistantStatus: 'defaulted' },
  },
  {
    stored: { activationShortcut: ['fn', 'space'] },
    slots: ['fn space', null],
    statuses: { dictationStatus: 'unchanged', assistantStatus: 'cleared_conflict' },
  },
  {
    stored: {
      dictationShortcut: { keys: ['left_command', 'key_k'] },
      activationShortcut: ['fn'],
      assistantShortcut: null,
    },
    slots: ['command key_k', null],
    statuses: { dictationStatus: 'migrated', assistantStatus: 'unchanged' },
  },
  {
    stored: { dictationShortcut: ['fn'], assistantShortcut: ['fn'] },
    slots: ['fn', 'fn space'],
    statuses: {
      dictationStatus: 'unchanged',
      assistantStatus: 'fallback',
      assistantFallbackReason: 'duplicate_slot_conflict',
    },
  },
  {
    stored: { dictationShortcut: 7 },
    slots: ['fn', 'fn space'],
    statuses: {
      dictationStatus: 'fallback',
      dictationFallbackReason: 'unsupported_key',
      assistantStatus: 'defaulted',
    },
  },
])('stored shortcuts $stored are read', ({ stored, slots: [dictation, assistant], statuses }) => {
  expect(migrateLegacyShortcutSlots(stored)).toEqual({
    slots: { dictationShortcut: chord(dictation ?? ''), assistantShortcut: assistant ? chord(assistant) : null },
    ...statuses,
  })
})
