import type { VoiceInputSettingFields } from './settings-fields'
import {
  DEFAULT_ASSISTANT_SHORTCUT,
  DEFAULT_DICTATION_SHORTCUT,
  type ShortcutSpecOptions,
  type ShortcutSpecRejectionReason,
  type VoiceInputActivationShortcut,
  validateShortcutSpec,
} from './shortcut-chord'
import { isShortcutSpecInput } from './shortcut-migration'

/** The key under which the settings file keeps the assistant flag. */
export const ASSISTANT_MODE_PERSISTED_KEY = 'assistantModeEnabled'

export interface VoiceInputSettingsSnapshot extends Omit<VoiceInputSettingFields, 'compatibleSelectionRead'> {
  readonly dictationShortcut: VoiceInputActivationShortcut
  readonly assistantShortcut: VoiceInputActivationShortcut | null
  /** Older name of the dictation chord, always equal to it. */
  readonly activationShortcut: VoiceInputActivationShortcut
  /** A hold that finds selected text works on that selection. */
  readonly selectionAutoTriggerEnabled: boolean
  /** Absent until the user chose. */
  readonly compatibleSelectionRead?: boolean
  /** Set while loading when the user's choice about copying could not be read; never written. */
  readonly persistedConfigCorrupted?: boolean
}

/** The settings as the session follows them: with an assistant chord the assistant is there, whatever was stored. */
export interface RuntimeVoiceInputSettings extends VoiceInputSettingsSnapshot {
  readonly askEntryPointsEnabled: boolean
  readonly compatibleSelectionRead: boolean
}

export const DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT: VoiceInputSettingsSnapshot = {
  enabled: true,
  dictationShortcut: DEFAULT_DICTATION_SHORTCUT,
  assistantShortcut: DEFAULT_ASSISTANT_SHORTCUT,
  activationShortcut: DEFAULT_DICTATION_SHORTCUT,
  assistantEnabled: false,
  selectionAutoTriggerEnabled: true,
  dictationPostProcessLevel: 1,
  sttProvider: 'backend',
  sttLanguage: '',
  audioDevice: null,
  guideCompleted: false,
}

export type VoiceInputShortcutValidation =
  | { readonly valid: true; readonly shortcut: VoiceInputActivationShortcut }
  | { readonly valid: false; readonly reason: ShortcutSpecRejectionReason }

/** Checks a chord that comes from outside. Unlike `validateShortcutSpec` it takes records only, no bare key lists. */
export function validateVoiceInputActivationShortcut(
  value: unknown,
  options?: ShortcutSpecOptions,
): VoiceInputShortcutValidation {
  if (Array.isArray(value) || !isShortcutSpecInput(value)) return { valid: false, reason: 'unsupported_key' }
  const validation = validateShortcutSpec(value, options)
  return validation.valid ? { valid: true, shortcut: validation.chord } : validation
}

/** Without a readable choice nothing is copied on the user's behalf until they choose again. */
export function isCompatibleSelectionReadEnabled(settings: VoiceInputSettingsSnapshot): boolean {
  return settings.persistedConfigCorrupted !== true && (settings.compatibleSelectionRead ?? true)
}

export function resolveRuntimeVoiceInputSettings(settings: VoiceInputSettingsSnapshot): RuntimeVoiceInputSettings {
  return {
    ...settings,
    activationShortcut: settings.dictationShortcut,
    assistantEnabled: true,
    selectionAutoTriggerEnabled: true,
    askEntryPointsEnabled: settings.assistantShortcut !== null,
    compatibleSelectionRead: isCompatibleSelectionReadEnabled(settings),
  }
}

/** Raw dictation is an experiment: without its switch a stored level 0 acts as level 1. */
export function resolveEffectiveVoiceInputSettings(
  settings: VoiceInputSettingsSnapshot,
  labs?: { readonly directOutput: boolean } | null,
): RuntimeVoiceInputSettings {
  const isRaised = settings.dictationPostProcessLevel === 0 && labs?.directOutput !== true
  return resolveRuntimeVoiceInputSettings(isRaised ? { ...settings, dictationPostProcessLevel: 1 } : settings)
}

/** The record that the settings file holds. */
export function withPersistedAssistantMode(settings: VoiceInputSettingsSnapshot) {
  const { persistedConfigCorrupted: _, ...persisted } = settings
  return { ...persisted, [ASSISTANT_MODE_PERSISTED_KEY]: settings.assistantEnabled }
}

function cloneChord({ keys }: VoiceInputActivationShortcut): VoiceInputActivationShortcut {
  return { keys: [...keys] }
}

export function cloneVoiceInputSettingsSnapshot(settings: VoiceInputSettingsSnapshot): VoiceInputSettingsSnapshot {
  return {
    ...settings,
    dictationShortcut: cloneChord(settings.dictationShortcut),
    assistantShortcut: settings.assistantShortcut && cloneChord(settings.assistantShortcut),
    activationShortcut: cloneChord(settings.dictationShortcut),
  }
}
