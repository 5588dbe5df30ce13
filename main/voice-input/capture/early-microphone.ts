import type { JournalledTake } from '../ports/history-services'
import type { AudioRecorderEvent, MicrophoneRecorder } from '../ports/recording-services'

/** Lets the microphone record before the take that the sound is for. */
export interface EarlyMicrophone {
  /** The recorder for takes: one that has begun early gets what was heard so far. */
  attach(recorder: MicrophoneRecorder): MicrophoneRecorder
  /** What is heard is in the journal until the take has it. */
  begin(sessionId: string, journal: JournalledTake): void
  /** Stops recording; the sound still waits for its take. */
  end(): void
  /** Records on after `end`. */
  goOn(): void
  forget(): void
  /** No take will come. What it has not got goes into the history. */
  moveToHistory(): Promise<void>
  /** Keeps an event whose take has not begun. Returns whether it is one. */
  keep(event: AudioRecorderEvent): boolean
}

interface EarlyRecording {
  readonly sessionId: string
  readonly journal: JournalledTake
  started: Promise<void>
  stopped: Promise<undefined> | null
  /** Null once the take has them, or nobody wants them. */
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

  function start(sessionId: string): Promise<void> {
    const started = recorder?.startRecording({ sessionId, collectFinalRecording: false }) ?? Promise.resolve()
    started.catch(() => {})
    return started
  }

  function handOver(recording: EarlyRecording): void {
    const { events, journal } = recording
    if (events === null) return
    recording.events = null
    for (const event of events) deliver(event)
    void journal.end()
  }

  /** Returns the journal of a recording that no take has got. */
  function close(): JournalledTake | null {
    if (!early?.events) return null
    const { sessionId, journal, stopped } = early
    if (stopped === null) void stop(sessionId)
    early.events = null
    early = null
    return journal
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
    begin(sessionId, journal) {
      early = { sessionId, journal, started: start(sessionId), stopped: null, events: [] }
    },
    end() {
      if (early !== null) early.stopped ??= stop(early.sessionId)
    },
    goOn() {
      if (!early?.events || early.stopped === null) return
      // The take would end at a failure that is over, and hear nothing of what follows.
      early.events = early.events.filter(({ type }) => type !== 'error' && type !== 'permission_error')
      // Without a microphone it still gets what was said before.
      early.started = start(early.sessionId).catch(() => {})
      early.stopped = null
    },
    forget: () => void close()?.end(),
    moveToHistory: async () => close()?.moveToHistory(),
    keep(event) {
      if (!early?.events || event.sessionId !== early.sessionId) return false
      early.events.push(event)
      if (event.type === 'audio_chunk' && event.captureReady) early.journal.add(Buffer.from(event.data, 'base64'))
      return true
    },
  }
}
