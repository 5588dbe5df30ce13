import type { ClientMeta } from '#main/backend-client/client-meta'
import {
  toServerTranscriptionPolishLevel,
  type VoiceInputDictationPostProcessLevel,
} from '#shared/voice-input-domain/dictation-polish-level'
import type { VoiceInputHistoryEntry } from '#shared/voice-input-domain/history-entry'
import {
  resolveEffectiveVoiceInputSettings,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'
import type { DictationLimitConfig, ReadSttConfig, ResolveLanguage, SttConfig } from '../ports/recording-services'
import { type BackendAccess, resolveBackendSttConfig } from '../speech/backend-access'

export interface RetrySttConfigDeps {
  readonly dictationLimitConfig: Pick<DictationLimitConfig, 'getCachedSeconds' | 'refresh'>
  readonly readSttConfig: ReadSttConfig
  readonly resolveLanguage: ResolveLanguage
  getSettings(): Promise<VoiceInputSettingsSnapshot>
  getLabsFeatures(): { readonly directOutput: boolean }
  getToken(): Promise<string | null>
  getClientId(): Promise<string | null>
  getApiBaseUrl(): string
  getClientMeta(): ClientMeta
}

export const toBackendAccess = ({ getApiBaseUrl, ...deps }: RetrySttConfigDeps): BackendAccess => ({
  ...deps,
  apiBaseUrl: getApiBaseUrl().trim(),
})

/** A dictation keeps the polish that it was made with. Level 3 is no longer offered. */
function resolveEntryPostProcessLevel(
  { type, dictationPostProcessLevel: level }: VoiceInputHistoryEntry,
  settings: VoiceInputSettingsSnapshot,
): VoiceInputDictationPostProcessLevel {
  if (type === 'askAi') return 0
  return level === undefined || level === 3 ? settings.dictationPostProcessLevel : level
}

/** As for a new take, dictation always goes to the backend; only questions follow the chosen provider. */
export async function resolveRetrySttConfig(
  entry: VoiceInputHistoryEntry,
  deps: RetrySttConfigDeps,
): Promise<{ readonly config: SttConfig; readonly level: VoiceInputDictationPostProcessLevel } | null> {
  const { dictationLimitConfig } = deps
  const settings = resolveEffectiveVoiceInputSettings(await deps.getSettings(), deps.getLabsFeatures())
  const level = resolveEntryPostProcessLevel(entry, settings)
  const language = deps.resolveLanguage(settings.sttLanguage)
  if (entry.type === 'askAi' && settings.sttProvider !== 'backend') {
    const config = deps.readSttConfig({ ...settings, sttLanguage: language })
    return config && { config, level }
  }
  const maxDurationSeconds = dictationLimitConfig.getCachedSeconds() ?? (await dictationLimitConfig.refresh())
  const config = await resolveBackendSttConfig(toBackendAccess(deps), {
    language,
    polishLevel: toServerTranscriptionPolishLevel(level),
    ...(entry.audioAsset?.source === 'ring' && { inputDevice: 'ring' }),
    ...(maxDurationSeconds !== null && { maxDurationSeconds }),
  })
  return config && { config, level }
}
