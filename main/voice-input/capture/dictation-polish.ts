import {
  toServerTranscriptionPolishLevel,
  type VoiceInputDictationPostProcessLevel,
} from '#shared/voice-input-domain/dictation-polish-level'
import type { BackendSttConfig, RecognitionResult } from '../ports/recording-services'
import { recognitionFailed } from '../speech/recognition-result'
import type { TranscriptionService } from '../speech/transcription-service'

/** The audio of a dictation whose text was delivered without polish. */
export interface SealedDictation {
  readonly sessionId: string
  readonly format: 'pcm' | 'm4a'
  readonly data: Uint8Array
  readonly durationMs: number
  readonly config: BackendSttConfig
}

/** Keeps the last dictation for one later polish, so that it need not be spoken again. */
export interface DictationPolish {
  seal(dictation: SealedDictation): void
  release(): void
  polish(
    sessionId: string,
    level: VoiceInputDictationPostProcessLevel,
  ): Promise<RecognitionResult | { readonly kind: 'cancelled' }>
}

export function createDictationPolish(transcription: TranscriptionService): DictationPolish {
  let sealed: SealedDictation | null = null
  let running: AbortController | null = null

  function release(): void {
    sealed = null
    running?.abort()
    running = null
  }

  return {
    seal(dictation) {
      release()
      sealed = dictation
    },
    release,
    async polish(sessionId, level) {
      if (sealed?.sessionId !== sessionId) return recognitionFailed(new Error('Dictation audio is unavailable.'))
      const { format, data, durationMs } = sealed
      const config = { ...sealed.config, polishLevel: toServerTranscriptionPolishLevel(level) }
      const controller = new AbortController()
      sealed = null
      running = controller
      const { signal } = controller
      const result = await (format === 'm4a'
        ? transcription.transcribeM4a(data, config, signal, durationMs)
        : transcription.transcribeAudio(data, config, signal))
      if (running !== controller) return { kind: 'cancelled' }
      running = null
      return result
    },
  }
}
