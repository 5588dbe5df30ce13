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

/** How a retry reaches the backend for the signed-in user. A part that cannot be read is missing. */
export interface RetryBackendAccess {
  getToken(): Promise<string | null>
  getClientId(): Promise<string | null>
  getApiBaseUrl(): string
  getClientMeta(): ClientMeta
}

export interface RetrySttConfigDeps extends RetryBackendAccess {
  readonly dictationLimitConfig: Pick<DictationLimitConfig, 'getCachedSeconds' | 'refresh'>
  readonly readSttConfig: ReadSttConfig
  readonly resolveLanguage: ResolveLanguage
  getSettings(): Promise<VoiceInputSettingsSnapshot>
  getLabsFeatures(): { readonly directOutput: boolean }
}

export async function readRetryCredentials({ getToken, getClientId, getApiBaseUrl }: RetryBackendAccess) {
  const [authToken, clientId] = await Promise.all([getToken().catch(() => null), getClientId().catch(() => null)])
  return { authToken, clientId, apiBaseUrl: getApiBaseUrl().trim() }
}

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
  const { dictationLimitConfig, getClientMeta } = deps
  const settings = resolveEffectiveVoiceInputSettings(await deps.getSettings(), deps.getLabsFeatures())
  const level = resolveEntryPostProcessLevel(entry, settings)
  const language = deps.resolveLanguage(settings.sttLanguage)
  if (entry.type === 'askAi' && settings.sttProvider !== 'backend') {
    const config = deps.readSttConfig({ ...settings, sttLanguage: language })
    return config && { config, level }
  }
  const { authToken, clientId, apiBaseUrl } = await readRetryCredentials(deps)
  if (!authToken || !clientId || apiBaseUrl === '') return null
  const maxDurationSeconds = dictationLimitConfig.getCachedSeconds() ?? (await dictationLimitConfig.refresh())
  const config: SttConfig = {
    provider: 'backend',
    authToken,
    apiBaseUrl,
    clientId,
    language,
    polishLevel: toServerTranscriptionPolishLevel(level),
    getClientMeta,
    ...(entry.audioAsset?.source === 'ring' && { inputDevice: 'ring' }),
    ...(maxDurationSeconds !== null && { maxDurationSeconds }),
  }
  return { config, level }
}
