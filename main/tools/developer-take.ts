import { createRecordingWorkflow } from '#main/voice-input/capture/recording-workflow'
import type {
  BackendSttConfig,
  CapturedTakeAudio,
  RecordingWorkflow,
  VoiceInputAudioSource,
} from '#main/voice-input/ports/recording-services'
import type { SpeechServices } from '#main/voice-input/speech/speech-services'

export const silentLog = { info() {}, warn() {}, error() {} }

export class TakeFailedError extends Error {
  constructor(
    code: string,
    message: string,
    readonly audio: CapturedTakeAudio | null,
  ) {
    super(`${code}: ${message}`)
  }
}

export interface DeveloperTake {
  readonly workflow: RecordingWorkflow
  readonly text: Promise<string>
}

/** One take without the application around it, for the developer command and for measurements. */
export function startDeveloperTake(
  speech: SpeechServices,
  config: BackendSttConfig,
  createSource: (workflow: RecordingWorkflow) => VoiceInputAudioSource,
): DeveloperTake {
  const workflow = createRecordingWorkflow({
    ...speech,
    log: silentLog,
    micGate: { isGranted: () => true },
    getTranscriptionConfig: async () => config,
    whenSelectionSettled: async () => {},
    ringStreamingAsrEnabled: true,
    getPostProcessLevel: () => 0,
    getMaxDurationSeconds: () => null,
    onSessionDurationLimit() {},
    now: Date.now,
  })
  const text = new Promise<string>((resolve, reject) => {
    workflow.start('developer', createSource(workflow), {
      onTranscribeDone: resolve,
      onFailure: (code, message) => reject(new TakeFailedError(code, message, workflow.consumeLastFailedAudio())),
      onMicrophoneBlocked() {},
      onCaptureReady() {},
    })
  })
  return { workflow, text }
}
