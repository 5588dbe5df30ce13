import {
  type ServerTranscriptionPolishLevel,
  toServerTranscriptionPolishLevel,
  type VoiceInputDictationPostProcessLevel,
} from '#shared/voice-input-domain/dictation-polish-level'
import { resolveTranscriptionPostProcessLevel } from '#shared/voice-input-domain/session-selectors'
import type { DictationLimitConfig, ReadSttConfig, ResolveLanguage, SttConfig } from '../ports/recording-services'
import { type BackendAccess, resolveBackendSttConfig } from '../speech/backend-access'
import type { SessionContext } from './session-context'

export interface TranscriptionConfigOptions {
  readonly access: BackendAccess
  readonly readSttConfig: ReadSttConfig
  readonly resolveLanguage: ResolveLanguage
  readonly dictationLimitConfig?: DictationLimitConfig
  readonly ringStreamingAsrEnabled: boolean
  /** The onboarding guide shows what was said, not what polish would make of it. */
  readonly isGuideRawDictationActive?: () => boolean
}

export interface TranscriptionConfigs {
  resolveEffectiveDictationLevel(level: VoiceInputDictationPostProcessLevel): VoiceInputDictationPostProcessLevel
  /** The polish that the current take is transcribed with. */
  resolvePolishLevel(): ServerTranscriptionPolishLevel
  resolveForTake(): Promise<SttConfig | null>
  resolveForRetry(isRing: boolean, level: VoiceInputDictationPostProcessLevel): Promise<SttConfig | null>
}

export function createTranscriptionConfigs(
  context: SessionContext,
  options: TranscriptionConfigOptions,
): TranscriptionConfigs {
  const {
    access,
    readSttConfig,
    resolveLanguage,
    dictationLimitConfig,
    ringStreamingAsrEnabled,
    isGuideRawDictationActive,
  } = options

  /** Dictation always goes to the backend; only questions follow the chosen provider. */
  function usesBackend(): boolean {
    return context.getState().mode === 'dictation' || context.getSettings().sttProvider === 'backend'
  }

  function getLanguage(): string {
    return resolveLanguage(context.getSettings().sttLanguage)
  }

  function readProviderConfig(): SttConfig | null {
    return readSttConfig({ ...context.getSettings(), sttLanguage: getLanguage() })
  }

  function resolveEffectiveDictationLevel(level: VoiceInputDictationPostProcessLevel) {
    return level === 2 && isGuideRawDictationActive?.() ? 1 : level
  }

  function resolvePolishLevel(): ServerTranscriptionPolishLevel {
    const level = resolveTranscriptionPostProcessLevel(context.getState())
    return toServerTranscriptionPolishLevel(resolveEffectiveDictationLevel(level))
  }

  function resolveBackendConfig(
    polishLevel: ServerTranscriptionPolishLevel,
    inputDevice?: 'ring',
  ): Promise<SttConfig | null> {
    const maxDurationSeconds = dictationLimitConfig?.getCachedSeconds() ?? undefined
    if (maxDurationSeconds === undefined && inputDevice === 'ring' && !ringStreamingAsrEnabled) {
      // Not waited for: the next take will know the limit.
      void dictationLimitConfig?.refresh()
    }
    return resolveBackendSttConfig(access, {
      language: getLanguage(),
      isLanguageChosen: context.getSettings().sttLanguage !== '',
      polishLevel,
      ...(maxDurationSeconds !== undefined && { maxDurationSeconds }),
      ...(inputDevice && { inputDevice }),
    })
  }

  return {
    resolveEffectiveDictationLevel,
    resolvePolishLevel,
    async resolveForTake() {
      return usesBackend() ? resolveBackendConfig(resolvePolishLevel()) : readProviderConfig()
    },
    async resolveForRetry(isRing, level) {
      if (!isRing && !usesBackend()) return readProviderConfig()
      return resolveBackendConfig(toServerTranscriptionPolishLevel(level), isRing ? 'ring' : undefined)
    },
  }
}
