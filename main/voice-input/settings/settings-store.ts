import { readFile } from 'node:fs/promises'
import { replaceFile } from '#main/lib/json-file'
import type { MainLogger } from '#main/lib/logger'
import type { ShortcutKeyboard } from '#shared/voice-input-domain/shortcut-chord'
import {
  cloneVoiceInputSettingsSnapshot,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'
import { parseSettings, toPersistedSettingsPayload, withDefaults } from './settings-file'

const SAFE_ERROR_CODE = /^(?:E|ERR_)[A-Z0-9_]{1,32}$/

export interface VoiceInputSettingsStore {
  /** Reads the file once for the process. It never throws: what cannot be read gets its default. */
  loadVoiceInputSettings(): Promise<VoiceInputSettingsSnapshot>
  saveVoiceInputSettings(settings: VoiceInputSettingsSnapshot): Promise<void>
}

function errorCodeOf(error: unknown): string {
  const code = error instanceof Error && 'code' in error ? String(error.code) : ''
  return SAFE_ERROR_CODE.test(code) ? code : 'UNKNOWN'
}

export function createVoiceInputSettingsStore(
  file: string,
  log: MainLogger,
  keyboard: ShortcutKeyboard = {},
): VoiceInputSettingsStore {
  let held: VoiceInputSettingsSnapshot | undefined

  async function read(): Promise<VoiceInputSettingsSnapshot> {
    let content: string
    try {
      content = await readFile(file, 'utf8')
    } catch (error) {
      const code = errorCodeOf(error)
      if (code === 'ENOENT') return withDefaults({})
      log.warn('voice-input', 'Failed to read voice input settings; failing closed', { code })
      return withDefaults({ persistedConfigCorrupted: true })
    }
    const { patch, damage } = parseSettings(content, log, keyboard)
    if (damage !== undefined) {
      log.warn('voice-input', 'Persisted voice input settings are damaged; what is damaged gets its default', {
        damage: String(damage),
      })
    }
    return withDefaults(patch)
  }

  return {
    async loadVoiceInputSettings() {
      held ??= await read()
      return cloneVoiceInputSettingsSnapshot(held)
    },
    async saveVoiceInputSettings(settings) {
      await replaceFile(file, JSON.stringify(toPersistedSettingsPayload(settings), null, 2))
      held = cloneVoiceInputSettingsSnapshot(settings)
    },
  }
}
