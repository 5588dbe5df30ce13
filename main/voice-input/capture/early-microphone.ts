import type { AudioRecorderEvent, MicrophoneRecorder } from '../ports/recording-services'

/** Lets the microphone record before the take that the sound is for. */
export interface EarlyMicrophone {
  /** The recorder for takes: one that has begun early gets what was heard so far. */
  attach(recorder: MicrophoneRecorder): MicrophoneRecorder
  begin(sessionId: string): void
  /** Stops recording; the sound still waits for its take. */
  end(): void
  forget(): void
  /** Keeps an event whose take has not begun. Returns whether it is one. */
  keep(event: AudioRecorderEvent): boolean
}

interface EarlyRecording {
  readonly sessionId: string
  readonly started: Promise<void>
  stopped?: Promise<undefined>
  /** Null once the take has them. */
  events: AudioRecorderEvent[] | null
}

export function createEarlyMicrophone(deliver: (event: AudioRecorderEvent) => void): EarlyMicrophone {
  let recorder: MicrophoneRecorder | null = null
  let early: EarlyRecording | null = null

  function stop(sessionId: string): Promise<undefined> {
    const stopped = recorder?.stopRecording(sessionId).then(() => undefined) ?? Promise.resolve(undefined)
    // Whoever waits for it hears of a failure, too.
    stopped.catch(() => {})
    return stopped
  }

  function handOver(recording: EarlyRecording): void {
    const events = recording.events ?? []
    recording.events = null
    for (const event of events) deliver(event)
  }

  return {
    attach(attached) {
      recorder = attached
      const stopRecording: MicrophoneRecorder['stopRecording'] = (sessionId) =>
        (early?.sessionId === sessionId && early.stopped) || attached.stopRecording(sessionId)
      return {
        ...attached,
        async startRecording(request) {
          const recording = early
          if (recording?.sessionId !== request.sessionId) return attached.startRecording(request)
          await recording.started
          // The take listens as soon as it knows that its source has started.
          setImmediate(handOver, recording)
        },
        stopRecording,
        cancelRecording: stopRecording,
      }
    },
    begin(sessionId) {
      const started = recorder?.startRecording({ sessionId, collectFinalRecording: false }) ?? Promise.resolve()
      started.catch(() => {})
      early = { sessionId, started, events: [] }
    },
    end() {
      if (early !== null) early.stopped ??= stop(early.sessionId)
    },
    forget() {
      if (early !== null && early.stopped === undefined) void stop(early.sessionId)
      early = null
    },
    keep(event) {
      if (!early?.events || event.sessionId !== early.sessionId) return false
      early.events.push(event)
      return true
    },
  }
}
