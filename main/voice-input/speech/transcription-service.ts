/*
 * Gives one interface to several speech providers and turns their outcomes into a
 * RecognitionResult. Raw PCM goes through a switch on the configured provider; for the backend it
 * is first encoded as M4A, while the other providers get the PCM itself. Saved recordings join one
 * of the two paths by their format: WAV is unpacked to PCM, and M4A is handed on as it is. The
 * service keeps no state between calls.
 */
import { wavToPcm } from '#shared/audio/wav'
import type { RecognitionResult, SttConfig } from '../ports/recording-services'
import { type AppleSpeechOptions, transcribeWithAppleSpeech } from './apple-speech'
import { type CloudSpeechOptions, transcribeWithElevenLabs, transcribeWithQwen } from './cloud-speech'
import { type M4aEncoderOptions, pcmToM4a } from './pcm-to-m4a'
import { recognitionFailed, recognitionText } from './recognition-result'
import type { SentencePolish } from './sentence-polish'

/**
 * Turns the length of a take into its duration: 48,000 bytes come out as 1500 ms.
 */
const PCM_BYTES_PER_MS = 32

export interface TranscriptionServiceOptions extends AppleSpeechOptions, CloudSpeechOptions, M4aEncoderOptions {
  readonly polish: Pick<SentencePolish, 'transcribeM4a'>
}

/** Turns whole takes into text, with the provider that the configuration names. Never rejects. */
export interface TranscriptionService {
  transcribeAudio(pcm: Uint8Array, config: SttConfig, signal?: AbortSignal): Promise<RecognitionResult>
  /** `m4a` and its duration come from recordings that were finished elsewhere; only the backend takes them. */
  transcribeM4a(
    m4a: Uint8Array,
    config: SttConfig,
    signal?: AbortSignal,
    durationMs?: number,
  ): Promise<RecognitionResult>
  transcribeSavedAudio(
    bytes: Uint8Array,
    format: 'wav' | 'm4a',
    config: SttConfig,
    signal?: AbortSignal,
    durationMs?: number,
  ): Promise<RecognitionResult>
}

export function createTranscriptionService(options: TranscriptionServiceOptions): TranscriptionService {
  async function transcribe(pcm: Uint8Array, config: SttConfig, signal?: AbortSignal): Promise<RecognitionResult> {
    switch (config.provider) {
      case 'elevenlabs':
        return recognitionText(await transcribeWithElevenLabs(pcm, config, options, signal))
      case 'qwen':
        return recognitionText(await transcribeWithQwen(pcm, config, options, signal))
      case 'apple_speech':
        return recognitionText(await transcribeWithAppleSpeech(pcm, options, signal))
      case 'backend': {
        const m4a = await pcmToM4a(pcm, options, signal)
        // The duration is taken from the PCM, because the size of the compressed M4A does not tell
        // it.
        return options.polish.transcribeM4a(m4a, config, signal, Math.round(pcm.length / PCM_BYTES_PER_MS))
      }
    }
  }

  // Since transcribe is async, even a provider that throws at once ends up in this catch, and so
  // does a failed M4A encoding.
  const transcribeAudio: TranscriptionService['transcribeAudio'] = (pcm, config, signal) =>
    transcribe(pcm, config, signal).catch(recognitionFailed)

  const transcribeM4a: TranscriptionService['transcribeM4a'] = async (m4a, config, signal, durationMs) => {
    if (config.provider === 'backend') return options.polish.transcribeM4a(m4a, config, signal, durationMs)
    return recognitionFailed(new Error(`M4A voice input is not supported by STT provider ${config.provider}.`))
  }

  return {
    transcribeAudio,
    transcribeM4a,
    async transcribeSavedAudio(bytes, format, config, signal, durationMs) {
      if (format === 'm4a') return transcribeM4a(bytes, config, signal, durationMs)
      // durationMs is not passed on for WAV, as the backend case works it out from the PCM.
      const pcm = wavToPcm(bytes)
      if (pcm === null) return recognitionFailed(new Error('Saved WAV audio is invalid or empty.'))
      return transcribeAudio(pcm, config, signal)
    },
  }
}
