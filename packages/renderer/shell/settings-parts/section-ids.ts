/*
 * Lists the settings sections once and derives the rest from that list: the id type, the check for
 * unknown values and the title lookup, which runs the check before it reads the table.
 */
import * as m from '#renderer/messages/settings'

/**
 * `as const` keeps the literal names, without which the id type would widen to `string`.
 */
const SETTINGS_SECTION_IDS = [
  'account',
  'usage',
  'profile',
  'contacts',
  'memory',
  'channel',
  'mcp',
  'appearance',
  'notifications',
  'voice-keyboard',
  'voice-vocabulary',
  'recording',
  'permission',
  'dev',
  'help-about',
] as const

export type SettingsSectionId = (typeof SETTINGS_SECTION_IDS)[number]

export function isSettingsSectionId(value: unknown): value is SettingsSectionId {
  return SETTINGS_SECTION_IDS.some((id) => id === value)
}

/**
 * The `Record` type demands a label for each id. Functions, not strings, so the text is chosen at
 * the time of the call.
 */
const LABELS: Readonly<Record<SettingsSectionId, () => string>> = {
  account: m.settingsAccount,
  usage: m.settingsUsage,
  profile: m.settingsProfile,
  contacts: m.settingsContacts,
  memory: m.settingsMemory,
  channel: m.settingsChannels,
  mcp: m.settingsMcp,
  appearance: m.settingsAppearance,
  notifications: m.settingsNotifications,
  'voice-keyboard': m.settingsVoiceKeyboard,
  'voice-vocabulary': m.settingsVocabulary,
  recording: m.settingsRecording,
  permission: m.settingsPermissions,
  dev: m.settingsDeveloper,
  'help-about': m.settingsHelpAbout,
}

/** Returns the section's title, or "Settings" for anything that is not a section id. */
export function settingsSectionLabel(id: unknown): string {
  return isSettingsSectionId(id) ? LABELS[id]() : m.settingsTitle()
}
