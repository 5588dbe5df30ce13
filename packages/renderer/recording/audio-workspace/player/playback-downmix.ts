import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'

export interface PlaybackDownmix {
  resume(): void
  /** The element stays silent afterwards, and cannot be given another downmix. */
  close(): void
}

const report = (error: unknown) => reportRendererError(error, 'transcript-playback-downmix')

/** Plays the microphone and system audio channels of a recording together, on every speaker. */
export function createPlaybackDownmix(element: HTMLMediaElement): PlaybackDownmix | undefined {
  if (typeof AudioContext === 'undefined') return undefined
  let context: AudioContext | undefined

  function close(): void {
    if (context?.state !== 'closed') context?.close().catch(report)
  }

  try {
    context = new AudioContext()
    const mono = new GainNode(context, {
      channelCount: 1,
      channelCountMode: 'explicit',
      channelInterpretation: 'speakers',
    })
    mono.connect(context.destination)
    // Last, because an element that has entered a graph plays through nothing else.
    context.createMediaElementSource(element).connect(mono)
  } catch (error) {
    close()
    report(error)
    return undefined
  }
  return {
    close,
    resume() {
      // Closing the context rejects a resume that is still pending.
      if (context.state === 'suspended') context.resume().catch(() => {})
    },
  }
}
