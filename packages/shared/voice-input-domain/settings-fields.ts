import { z } from 'zod'
import { DICTATION_POST_PROCESS_LEVELS } from './dictation-polish-level'

/**
 * Every setting but the chords, which have rules of their own. What pages may send, what the settings file may hold and
 * the type of the settings all follow from this table.
 */
export const VOICE_INPUT_SETTING_FIELDS = {
  /** The voice keyboard as a whole. */
  enabled: z.boolean(),
  assistantEnabled: z.boolean(),
  /** Whether a simulated copy may read a selection that accessibility does not show. */
  compatibleSelectionRead: z.boolean(),
  guideCompleted: z.boolean(),
  dictationPostProcessLevel: z.literal(DICTATION_POST_PROCESS_LEVELS),
  /** Name of the preferred microphone, null when none is chosen. */
  audioDevice: z.string().nullable(),
  sttProvider: z.string(),
  /** ISO 639-3, or "auto". Empty until the user has chosen: dictation then follows the application's language. */
  sttLanguage: z.string(),
} as const

export type VoiceInputSettingFields = {
  readonly [Name in keyof typeof VOICE_INPUT_SETTING_FIELDS]: z.output<(typeof VOICE_INPUT_SETTING_FIELDS)[Name]>
}
