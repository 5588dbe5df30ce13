import type { MainLogger } from '#main/diagnostics/logger'
import type { HelperLookup } from '#main/native-helpers/helper-lookup'
import { startHelperProcess } from '#main/native-helpers/helper-process'
import { type CreateDictationStream, createBackendDictation } from './backend-dictation-stream'
import { createBackendSocket } from './backend-socket'
import { createPolishSignals, type PolishSignals } from './polish-signals'
import { createSentencePolish } from './sentence-polish'
import { createSttConfigSource, type SttConfigSource } from './stt-config'
import { createTranscriptionService, type TranscriptionService } from './transcription-service'

export interface SpeechServicesOptions {
  readonly helpers: HelperLookup
  readonly env: NodeJS.ProcessEnv
  readonly temporaryDirectory: string
  readonly log: MainLogger
}

/** Everything that turns speech into text, made once for the process. */
export interface SpeechServices extends SttConfigSource {
  readonly createDictationStream: CreateDictationStream
  readonly transcription: TranscriptionService
  /** For pushes that reach a page's socket instead of ours. */
  readonly notifySentencePolishStatus: PolishSignals['notifySentencePolishStatus']
}

export function createSpeechServices({ helpers, env, temporaryDirectory, log }: SpeechServicesOptions): SpeechServices {
  const signals = createPolishSignals()
  const polish = createSentencePolish({ signals, log, fetch })
  return {
    ...createSttConfigSource(env),
    createDictationStream: createBackendDictation({ polish, signals, createSocket: createBackendSocket }),
    transcription: createTranscriptionService({
      polish,
      log,
      fetch,
      startHelperProcess,
      temporaryDirectory,
      resolveDarwinHelperBinaryPath: helpers.resolveDarwinHelperBinaryPath,
      afconvert: helpers.resolveSystemTool('afconvert', 'afconvert'),
      elevenLabsUrl: env.TESSALOOM_ELEVENLABS_URL ?? 'https://api.elevenlabs.io/',
      dashScopeUrl: env.TESSALOOM_DASHSCOPE_URL ?? 'https://dashscope.aliyuncs.com/',
    }),
    notifySentencePolishStatus: signals.notifySentencePolishStatus,
  }
}
