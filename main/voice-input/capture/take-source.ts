import { createDeferred } from '#shared/async/deferred'
import type { FinalRecording, VoiceInputAudioSource } from '../ports/recording-services'

type StopOutcome = { readonly recording: FinalRecording | undefined } | { readonly error: unknown }

/** One take's hold on its source, which is started once and then either stopped or cancelled. */
export interface TakeSource {
  start(collectFinalRecording: boolean): Promise<void>
  /** Never rejects. */
  stop(): Promise<StopOutcome>
  /** A source that is lost while it stops never reports its stop. */
  endStop(error: unknown): void
  /** Waits for a stop that is under way. */
  cancel(): Promise<void>
}

export function createTakeSource(source: VoiceInputAudioSource, sessionId: string): TakeSource {
  const lost = createDeferred<StopOutcome>()
  let isHeld = false
  let stopped: Promise<StopOutcome> | null = null

  return {
    start(collectFinalRecording) {
      isHeld = true
      return source.startRecording({ sessionId, collectFinalRecording })
    },
    stop() {
      isHeld = false
      const reported = source.stopRecording(sessionId).then(
        (recording) => ({ recording }),
        (error) => ({ error }),
      )
      stopped = Promise.race([reported, lost.promise])
      return stopped
    },
    endStop: (error) => lost.resolve({ error }),
    async cancel() {
      if (stopped) await stopped
      if (!isHeld) return
      isHeld = false
      try {
        await (source.cancelRecording ? source.cancelRecording(sessionId) : source.stopRecording(sessionId))
      } catch {
        // The take is over; a source that fails to cancel reports that itself.
      }
    },
  }
}
