/*
 * Reads and writes the settings file and keeps its content in memory, with the languages of all
 * accounts beside the settings they share. A load puts the language of the current account into
 * the snapshot, and a save files it under the account signed in at that time. After the first load
 * the memory is the source, so later changes to the file from outside are not seen.
 */
import { readFile } from 'node:fs/promises'
import { replaceFile } from '#main/lib/json-file'
import type { MainLogger } from '#main/lib/logger'
import type { ShortcutKeyboard } from '#shared/voice-input-domain/shortcut-chord'
import {
  cloneVoiceInputSettingsSnapshot,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'
import { type AccountLanguages, parseSettings, toPersistedSettingsPayload, withDefaults } from './settings-file'

const SAFE_ERROR_CODE = /^(?:E|ERR_)[A-Z0-9_]{1,32}$/

interface HeldSettings {
  readonly settings: VoiceInputSettingsSnapshot
  readonly languages: AccountLanguages
}

/** The spoken language is that of the account that is signed in; all else is the same for every account. */
export interface VoiceInputSettingsStore {
  /** Reads the file once for the process. It never throws: what cannot be read gets its default. */
  loadVoiceInputSettings(): Promise<VoiceInputSettingsSnapshot>
  saveVoiceInputSettings(settings: VoiceInputSettingsSnapshot): Promise<void>
}

function errorCodeOf(error: unknown): string {
  const code = error instanceof Error && 'code' in error ? String(error.code) : ''
  // File system messages can contain the path, so the log gets only a code of the expected form,
  // such as ENOENT, or else UNKNOWN.
  return SAFE_ERROR_CODE.test(code) ? code : 'UNKNOWN'
}

export function createVoiceInputSettingsStore(
  file: string,
  log: MainLogger,
  keyboard: ShortcutKeyboard = {},
  getAccountId: () => string | null = () => null,
): VoiceInputSettingsStore {
  let held: HeldSettings | undefined

  async function read(): Promise<HeldSettings> {
    let content: string
    try {
      content = await readFile(file, 'utf8')
    } catch (error) {
      const code = errorCodeOf(error)
      // Having no file yet is normal and leaves no mark. After any other failure the mark makes
      // saves write copying as false until the user chooses.
      if (code === 'ENOENT') return { settings: withDefaults({}), languages: {} }
      log.warn('voice-input', 'Failed to read voice input settings; failing closed', { code })
      return { settings: withDefaults({ persistedConfigCorrupted: true }), languages: {} }
    }
    const { patch, languages = {}, damage } = parseSettings(content, log, keyboard)
    if (damage !== undefined) {
      // A list of damaged fields becomes one text such as 'enabled,guideCompleted'; their values
      // are not logged.
      log.warn('voice-input', 'Persisted voice input settings are damaged; what is damaged gets its default', {
        damage: String(damage),
      })
    }
    return { settings: withDefaults(patch), languages }
  }

  return {
    async loadVoiceInputSettings() {
      held ??= await read()
      const accountId = getAccountId() ?? ''
      // With only an older 'zho' held, the first account to load, say 'ida', gets it as { ida:
      // 'zho' }, and 'noor' then finds none. A language the account already has is spread last and
      // wins. The move reaches the file with the next save.
      const { '': unowned, ...languages } = held.languages
      // The choice in an older file was made by whoever uses the application now.
      if (accountId !== '' && unowned) held = { ...held, languages: { [accountId]: unowned, ...languages } }
      return { ...cloneVoiceInputSettingsSnapshot(held.settings), sttLanguage: held.languages[accountId] ?? '' }
    },
    async saveVoiceInputSettings(settings) {
      // A load must come before a save, as in the coordinator's commit. With nothing held, the
      // languages of other accounts would be missing from the written file.
      const languages = { ...held?.languages, [getAccountId() ?? '']: settings.sttLanguage }
      await replaceFile(file, JSON.stringify(toPersistedSettingsPayload(settings, languages), null, 2))
      // Replaced only after the write, so a failed write leaves the memory as it was.
      held = { settings: cloneVoiceInputSettingsSnapshot(settings), languages }
    },
  }
}
