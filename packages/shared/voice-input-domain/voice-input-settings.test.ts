import { expect, test } from 'vitest'
import {
  DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT as defaults,
  resolveEffectiveVoiceInputSettings,
  resolveRuntimeVoiceInputSettings,
  validateVoiceInputActivationShortcut,
} from './voice-input-settings'

test('the assistant is there as long as it has a chord', () => {
  expect(resolveRuntimeVoiceInputSettings(defaults)).toMatchObject({
    assistantEnabled: true,
    askEntryPointsEnabled: true,
    compatibleSelectionRead: true,
  })
  expect(resolveRuntimeVoiceInputSettings({ ...defaults, assistantShortcut: null }).askEntryPointsEnabled).toBe(false)
})

test('a damaged settings file switches reading by copy off, whatever it says', () => {
  const damaged = { ...defaults, compatibleSelectionRead: true, persistedConfigCorrupted: true }
  expect(resolveRuntimeVoiceInputSettings(damaged).compatibleSelectionRead).toBe(false)
})

test('raw dictation needs its experiment', () => {
  const raw = { ...defaults, dictationPostProcessLevel: 0 } as const
  expect(resolveEffectiveVoiceInputSettings(raw, { directOutput: true }).dictationPostProcessLevel).toBe(0)
  expect(resolveEffectiveVoiceInputSettings(raw, { directOutput: false }).dictationPostProcessLevel).toBe(1)
  expect(resolveEffectiveVoiceInputSettings(raw).dictationPostProcessLevel).toBe(1)
})

test('a chord from outside is a record, not a list', () => {
  expect(validateVoiceInputActivationShortcut(['fn'])).toEqual({ valid: false, reason: 'unsupported_key' })
  expect(validateVoiceInputActivationShortcut({ keys: ['fn'] })).toEqual({ valid: true, shortcut: { keys: ['fn'] } })
})
