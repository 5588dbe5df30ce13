import type { HelperLookup } from '#main/lib/helper-lookup'
import type { MainLogger } from '#main/lib/logger'
import { systemFetch } from '#main/lib/system-network'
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
  /** Only an unpackaged run takes a provider's address from the environment: audio and keys are sent there. */
  readonly isPackaged: boolean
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

export function createSpeechServices(options: SpeechServicesOptions): SpeechServices {
  const { helpers, env, temporaryDirectory, log } = options
  const overrides = options.isPackaged ? {} : env
  const signals = createPolishSignals()
  const polish = createSentencePolish({ signals, log, fetch: systemFetch })
  return {
    ...createSttConfigSource(env),
    createDictationStream: createBackendDictation({ polish, signals, createSocket: createBackendSocket }),
    transcription: createTranscriptionService({
      polish,
      log,
      fetch: systemFetch,
      startHelperProcess,
      temporaryDirectory,
      resolveDarwinHelperBinaryPath: helpers.resolveDarwinHelperBinaryPath,
      afconvert: helpers.resolveSystemTool('afconvert', 'afconvert'),
      elevenLabsUrl: overrides.TESSALOOM_ELEVENLABS_URL ?? 'https://api.elevenlabs.io/',
      dashScopeUrl: overrides.TESSALOOM_DASHSCOPE_URL ?? 'https://dashscope.aliyuncs.com/',
    }),
    notifySentencePolishStatus: signals.notifySentencePolishStatus,
  }
}
