import { z } from 'zod'
import type { MainLogger } from '#main/lib/logger'
import { normalizeVoiceInputDictationPostProcessLevel } from '#shared/voice-input-domain/dictation-polish-level'
import { migrateLegacyShortcutSlots } from '#shared/voice-input-domain/shortcut-migration'
import {
  ASSISTANT_MODE_PERSISTED_KEY,
  DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT,
  type VoiceInputSettingsSnapshot,
  withPersistedAssistantMode,
} from '#shared/voice-input-domain/voice-input-settings'

const shortcut = z.object({ keys: z.array(z.string()) })

const strictPersistedSettingsSchema = z.looseObject({
  enabled: z.boolean().optional(),
  dictationShortcut: shortcut.optional(),
  activationShortcut: shortcut.optional(),
  assistantShortcut: shortcut.nullable().optional(),
  [ASSISTANT_MODE_PERSISTED_KEY]: z.boolean().optional(),
  dictationPostProcessLevel: z.literal([0, 1, 2, 3]).optional(),
  sttProvider: z.string().optional(),
  sttLanguage: z.string().optional(),
  audioDevice: z.string().nullable().optional(),
  compatibleSelectionRead: z.boolean().optional(),
  guideCompleted: z.boolean().optional(),
})

const flag = z.boolean().optional().catch(undefined)
const text = z.string().optional().catch(undefined)

/** Keeps what can be read of a damaged file; shortcuts and level have rules of their own for what they hold. */
const lenientPersistedSettingsSchema = z.looseObject({
  enabled: flag,
  dictationShortcut: z.unknown().optional(),
  activationShortcut: z.unknown().optional(),
  assistantShortcut: z.unknown().optional(),
  [ASSISTANT_MODE_PERSISTED_KEY]: flag,
  dictationPostProcessLevel: z.unknown().optional(),
  sttProvider: text,
  sttLanguage: text,
  audioDevice: z.string().nullable().optional().catch(undefined),
  compatibleSelectionRead: flag,
  guideCompleted: flag,
})

type PersistedSettings = z.infer<typeof lenientPersistedSettingsSchema>
type SettingsPatch = { -readonly [Key in keyof VoiceInputSettingsSnapshot]?: VoiceInputSettingsSnapshot[Key] }

export interface ParsedSettings {
  readonly patch: SettingsPatch
  /** Why the file counts as damaged; absent for a sound one. */
  readonly corruption?: 'invalid_json' | 'invalid_root' | 'invalid_field_type'
}

export function parseSettings(content: string, log: MainLogger): ParsedSettings {
  let root: unknown
  try {
    root = JSON.parse(content)
  } catch {
    return { patch: {}, corruption: 'invalid_json' }
  }
  const strict = strictPersistedSettingsSchema.safeParse(root)
  if (strict.success) return { patch: toSettingsPatch(strict.data as PersistedSettings, log, { isSound: true }) }
  const lenient = lenientPersistedSettingsSchema.safeParse(root)
  if (!lenient.success) return { patch: {}, corruption: 'invalid_root' }
  const isGuideDamaged = strict.error.issues.some((issue) => issue.path[0] === 'guideCompleted')
  const patch = toSettingsPatch(lenient.data, log, { isSound: false, isGuideDamaged })
  return { patch, corruption: 'invalid_field_type' }
}

function migratePersistedShortcutSlots(persisted: PersistedSettings, log: MainLogger): SettingsPatch {
  const { dictationShortcut, activationShortcut, assistantShortcut } = persisted
  const stored = { dictationShortcut, activationShortcut, assistantShortcut }
  if (Object.values(stored).every((slot) => slot === undefined)) return {}

  const { slots, dictationStatus, assistantStatus, ...reasons } = migrateLegacyShortcutSlots(stored)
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

function toSettingsPatch(
  persisted: PersistedSettings,
  log: MainLogger,
  file: { readonly isSound: boolean; readonly isGuideDamaged?: boolean },
): SettingsPatch {
  const { enabled, sttProvider, sttLanguage, audioDevice, compatibleSelectionRead } = persisted
  const assistantEnabled = persisted[ASSISTANT_MODE_PERSISTED_KEY]
  const level = normalizeVoiceInputDictationPostProcessLevel(persisted.dictationPostProcessLevel)
  // A file without the flag predates the guide, so its user already knows the voice keyboard.
  const guideCompleted = persisted.guideCompleted ?? (file.isGuideDamaged ? undefined : true)
  const mayCopy = compatibleSelectionRead === false || (compatibleSelectionRead === true && file.isSound)
  return {
    ...migratePersistedShortcutSlots(persisted, log),
    ...(guideCompleted !== undefined && { guideCompleted }),
    ...(enabled !== undefined && { enabled }),
    ...(assistantEnabled !== undefined && { assistantEnabled }),
    ...(level !== null && { dictationPostProcessLevel: level }),
    ...(sttProvider !== undefined && { sttProvider }),
    ...(sttLanguage !== undefined && { sttLanguage }),
    ...(audioDevice !== undefined && { audioDevice }),
    ...(mayCopy && { compatibleSelectionRead }),
  }
}

export function toPersistedSettingsPayload(settings: VoiceInputSettingsSnapshot): Record<string, unknown> {
  // Nothing may be copied on the user's behalf because of a file that could not be read.
  const denial = settings.persistedConfigCorrupted ? { compatibleSelectionRead: false } : {}
  return { ...withPersistedAssistantMode(settings), ...denial }
}

export const withDefaults = (patch: SettingsPatch): VoiceInputSettingsSnapshot => ({
  ...DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT,
  ...patch,
})
