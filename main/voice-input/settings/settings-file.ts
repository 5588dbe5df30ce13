/*
 * Turns the text of the settings file into a patch over the defaults, and settings back into what
 * is written. Reading goes field by field, so a bad value costs only its own field, whose name is
 * passed on as damage. Chords take their own path through migration, and languages are returned
 * beside the patch because they belong to accounts. The caller lays the patch over the defaults
 * and hands the languages back when it saves.
 */
import { z } from 'zod'
import type { MainLogger } from '#main/lib/logger'
import { isJsonObject, parseJson } from '#shared/recording-domain/storage/parse-json'
import { normalizeVoiceInputDictationPostProcessLevel } from '#shared/voice-input-domain/dictation-polish-level'
import { VOICE_INPUT_SETTING_FIELDS, type VoiceInputSettingFields } from '#shared/voice-input-domain/settings-fields'
import type { ShortcutKeyboard } from '#shared/voice-input-domain/shortcut-chord'
import { migrateLegacyShortcutSlots } from '#shared/voice-input-domain/shortcut-migration'
import {
  ASSISTANT_MODE_PERSISTED_KEY,
  DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT,
  type VoiceInputSettingsSnapshot,
  withPersistedAssistantMode,
} from '#shared/voice-input-domain/voice-input-settings'

const ACCOUNT_LANGUAGES_KEY = 'sttLanguages'
/** In older files, one language is there for all accounts. Without this beside it, Chinese was nobody's choice. */
const LANGUAGE_CHOSEN_KEY = 'sttLanguageChosen'
const OLD_DEFAULT_LANGUAGE = 'zho'

/** A file that cannot be parsed may still tell that the user has switched copying off. */
const COPYING_NOT_ALLOWED = /"compatibleSelectionRead"\s*:\s*(?!true\b)/

type FieldName = keyof VoiceInputSettingFields
type PersistedSettings = Readonly<Record<string, unknown>>
type SettingsPatch = { -readonly [Key in keyof VoiceInputSettingsSnapshot]?: VoiceInputSettingsSnapshot[Key] }

/**
 * One value that is not a string empties the whole map: { ida: 'zho', noor: 5 } is read as {}.
 * This is not reported as damage.
 */
const accountLanguagesSchema = z.record(z.string(), z.string()).catch({})
const FIELD_NAMES = Object.keys(VOICE_INPUT_SETTING_FIELDS) as FieldName[]

/** The languages that accounts have chosen, by account id. That of an older file is under the empty id. */
export type AccountLanguages = Readonly<Record<string, string>>

export interface ParsedSettings {
  readonly patch: SettingsPatch
  readonly languages?: AccountLanguages
  /** What could not be read and gets its default; absent for a sound file. */
  readonly damage?: 'json' | 'root' | readonly FieldName[]
}

export function parseSettings(content: string, log: MainLogger, keyboard: ShortcutKeyboard): ParsedSettings {
  const root = parseJson(content)
  if (root === undefined) {
    return { patch: COPYING_NOT_ALLOWED.test(content) ? { persistedConfigCorrupted: true } : {}, damage: 'json' }
  }
  if (!isJsonObject(root)) return { patch: {}, damage: 'root' }
  const { fields, damaged } = readFields(root)
  const isCopyChoiceDamaged = damaged.includes('compatibleSelectionRead')
  // Later spreads win, so a stored guideCompleted of false replaces the true before it. When the
  // stored mark is damaged, neither is set and the default applies.
  const patch: SettingsPatch = {
    // A file without the flag predates the guide, so its user already knows the voice keyboard.
    ...(!damaged.includes('guideCompleted') && { guideCompleted: true }),
    ...fields,
    ...migratePersistedShortcutSlots(root, log, keyboard),
    ...(isCopyChoiceDamaged && { persistedConfigCorrupted: true }),
  }
  // The older language goes in first, so an entry of the map under the same id replaces it.
  const languages = {
    ...(fields.sttLanguage && { '': fields.sttLanguage }),
    ...accountLanguagesSchema.parse(root[ACCOUNT_LANGUAGES_KEY]),
  }
  return { patch, languages, ...(damaged.length > 0 && { damage: damaged }) }
}

function readFields(root: PersistedSettings) {
  const damaged: FieldName[] = []
  const entries = FIELD_NAMES.flatMap((name) => {
    const stored = readStoredValue(root, name)
    // A missing field is no damage: it is left out here, and its default is filled in later.
    if (stored === undefined) return []
    const { success, data } = VOICE_INPUT_SETTING_FIELDS[name].safeParse(stored)
    if (!success) damaged.push(name)
    return success ? [[name, data]] : []
  })
  return { fields: Object.fromEntries(entries) as Partial<VoiceInputSettingFields>, damaged }
}

function readStoredValue(root: PersistedSettings, name: FieldName): unknown {
  switch (name) {
    case 'assistantEnabled':
      return root[ASSISTANT_MODE_PERSISTED_KEY]
    case 'dictationPostProcessLevel':
      // A stored 3 becomes 2. What cannot be normalised goes on unchanged, so that the schema
      // judges it and a bad value is listed as damaged.
      return normalizeVoiceInputDictationPostProcessLevel(root[name]) ?? root[name]
    case 'sttLanguage': {
      // 'eng' counts by itself, but 'zho' only with the mark beside it; without the mark the field
      // is treated as missing.
      const isChosen = root[LANGUAGE_CHOSEN_KEY] === true || root[name] !== OLD_DEFAULT_LANGUAGE
      return isChosen ? root[name] : undefined
    }
    default:
      return root[name]
  }
}

function migratePersistedShortcutSlots(
  persisted: PersistedSettings,
  log: MainLogger,
  keyboard: ShortcutKeyboard,
): SettingsPatch {
  const { dictationShortcut, activationShortcut, assistantShortcut } = persisted
  const stored = { dictationShortcut, activationShortcut, assistantShortcut }
  // With no chord stored nothing is returned, so the default chords stay. A null does count as
  // stored, and such a file goes through the migration.
  if (Object.values(stored).every((slot) => slot === undefined)) return {}

  const { slots, dictationStatus, assistantStatus, ...reasons } = migrateLegacyShortcutSlots(stored, keyboard)
  // A fallback in either slot gives the warning alone, even when the other slot was migrated. When
  // both slots were taken over without a change, nothing is logged.
  if (dictationStatus === 'fallback' || assistantStatus === 'fallback') {
    log.warn('voice-input', 'Persisted shortcut slot fell back to default', {
      dictationStatus,
      dictationReason: reasons.dictationFallbackReason,
      assistantStatus,
      assistantReason: reasons.assistantFallbackReason,
    })
  } else if (
    [dictationStatus, assistantStatus].some((status) => status === 'migrated' || status === 'cleared_conflict')
  ) {
    log.info('voice-input', 'Migrated persisted shortcut slots', {
      dictationStatus,
      assistantStatus,
      dictationKeyCount: slots.dictationShortcut.keys.length,
      assistantKeyCount: slots.assistantShortcut?.keys.length ?? 0,
    })
  }
  return { ...slots, activationShortcut: slots.dictationShortcut }
}

export function toPersistedSettingsPayload(
  settings: VoiceInputSettingsSnapshot,
  languages: AccountLanguages,
): Record<string, unknown> {
  // The language is written only in the map. If it stayed here too, the next read would take it
  // for that of an older file.
  const { sttLanguage: _, ...persisted } = withPersistedAssistantMode(settings)
  return {
    ...persisted,
    [ACCOUNT_LANGUAGES_KEY]: languages,
    // Nothing may be copied on the user's behalf because of a choice that could not be read.
    ...(settings.persistedConfigCorrupted && { compatibleSelectionRead: false }),
  }
}

/**
 * A key that is present but undefined would hide its default, so a patch must leave out what it
 * has no value for.
 */
export const withDefaults = (patch: SettingsPatch): VoiceInputSettingsSnapshot => ({
  ...DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT,
  ...patch,
})
