import type { PBCaptionSegment } from '#shared/backend-api/caption-messages'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import type { ListenOptions, Passage, Recognition } from '../speech/recognition'

export type ChannelSegment = Omit<PBCaptionSegment, 'streamId'>

interface CaptionerOptions {
  readonly speakerId: string
  /** Null while nothing recognises speech. */
  listen(options: Pick<ListenOptions, 'onPassage'>): Recognition | null
  send(segment: ChannelSegment): void
  /** Nothing more can be recognised. */
  onFailure(error?: unknown): void
}

/** Captions for one channel. Audio that a client leaves out begins another recognition, so that the times stay right. */
export function createChannelCaptioner({ speakerId, listen, send, onFailure }: CaptionerOptions) {
  let revision = 0
  let nextSample: number | null = null
  let current: Recognition | null = null
  let finished = Promise.resolve()

  function start(startSample: number): void {
    const baseMs = Math.round((startSample * 1000) / PCM_SAMPLE_RATE)
    const segmentOf = ({ state, text, startMs, endMs }: Passage): ChannelSegment => {
      const times = { startMs: baseMs + startMs, endMs: baseMs + endMs }
      return { segmentId: `${speakerId}-${times.startMs}`, revision: ++revision, state, text, speakerId, ...times }
    }
    current = listen({ onPassage: (passage) => send(segmentOf(passage)) })
    if (current === null) onFailure()
  }

  function finish(): void {
    const ending = current?.finish()
    current = null
    finished = Promise.all([finished, ending]).then(([, text]) => void (text === null && onFailure()), onFailure)
  }

  return {
    hear(startSample: number, pcm: Uint8Array): void {
      if (startSample !== nextSample) {
        finish()
        start(startSample)
      }
      nextSample = startSample + pcm.length / 2
      current?.write(pcm)
    },
    /** Resolves once everything heard so far has its final caption. */
    finish(): Promise<void> {
      finish()
      return finished
    },
    cancel: () => current?.cancel(),
  }
}
