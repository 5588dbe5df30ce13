import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import type { SttConfig } from '../ports/recording-services'

const STT_PROVIDERS = ['elevenlabs', 'qwen', 'apple_speech', 'backend'] as const
type SttProvider = (typeof STT_PROVIDERS)[number]
type SttProviderReadiness = 'configured' | 'missing_credentials' | 'unavailable'

const TRANSCRIPTION_MODEL_IDS = ['scribe_v1', 'scribe_v2'] as const

/** Qwen knows languages by two letters, settings by three. */
const ISO_639_3_TO_1: Record<string, string> = {
  zho: 'zh',
  cmn: 'zh',
  eng: 'en',
  jpn: 'ja',
  kor: 'ko',
  fra: 'fr',
  deu: 'de',
  spa: 'es',
  rus: 'ru',
  por: 'pt',
  ara: 'ar',
  hin: 'hi',
  tha: 'th',
  vie: 'vi',
  ind: 'id',
  msa: 'ms',
  tur: 'tr',
  nld: 'nl',
  pol: 'pl',
  ita: 'it',
}

type SttSettings = Pick<VoiceInputSettingsSnapshot, 'sttProvider' | 'sttLanguage'>

export interface SttConfigSource {
  /** Null for the backend, whose configuration needs the signed-in user, and without credentials. */
  readSttConfig(settings: SttSettings): SttConfig | null
  getSttProviderReadiness(settings: SttSettings): SttProviderReadiness
}

function isSttProvider(value: unknown): value is SttProvider {
  return STT_PROVIDERS.some((provider) => provider === value)
}

/** Chooses a speech provider by the settings; the environment gives the keys and what the settings leave open. */
export function createSttConfigSource(env: NodeJS.ProcessEnv): SttConfigSource {
  const fallbackProvider = env.TESSALOOM_STT_PROVIDER?.trim() || 'backend'
  const modelId = TRANSCRIPTION_MODEL_IDS.find((id) => id === env.TESSALOOM_STT_MODEL)
  const apiKeys = {
    elevenlabs: env.TESSALOOM_ELEVENLABS_API_KEY?.trim() ?? '',
    qwen: env.TESSALOOM_DASHSCOPE_API_KEY?.trim() ?? '',
  }

  function resolveProvider({ sttProvider }: SttSettings): SttProvider {
    return [sttProvider, fallbackProvider].find(isSttProvider) ?? 'elevenlabs'
  }

  return {
    readSttConfig(settings) {
      const provider = resolveProvider(settings)
      const { sttLanguage: language } = settings
      switch (provider) {
        case 'backend':
          return null
        case 'apple_speech':
          return { provider }
        case 'elevenlabs':
          return apiKeys[provider] === ''
            ? null
            : { provider, apiKey: apiKeys[provider], languageCode: language, ...(modelId && { modelId }) }
        case 'qwen': {
          const shortLanguage = language.length <= 2 ? language : (ISO_639_3_TO_1[language.toLowerCase()] ?? language)
          return apiKeys[provider] === ''
            ? null
            : { provider, apiKey: apiKeys[provider], language: shortLanguage, enableItn: true }
        }
      }
    },
    getSttProviderReadiness(settings) {
      const provider = resolveProvider(settings)
      const needsKey = provider === 'elevenlabs' || provider === 'qwen'
      return needsKey && apiKeys[provider] === '' ? 'missing_credentials' : 'configured'
    },
  }
}
