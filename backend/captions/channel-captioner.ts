import type { PBCaptionSegment } from '#shared/backend-api/caption-messages'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import type { Recognition, StartRecognition } from '../speech/recogniser'
import { describeBytes } from '../speech/speech-jobs'
import { createUtteranceSplitter, type Utterance } from './utterances'

export type ChannelSegment = Omit<PBCaptionSegment, 'streamId'>

interface CaptionerOptions {
  readonly speakerId: string
  readonly startRecognition: StartRecognition | null
  send(segment: ChannelSegment): void
}

const PARTIAL_INTERVAL_SAMPLES = 1.5 * PCM_SAMPLE_RATE

const toMs = (sample: number) => Math.round((sample * 1000) / PCM_SAMPLE_RATE)

/** Captions for one channel. The recogniser only gives whole texts, so a partial caption is a run over the start. */
export function createChannelCaptioner({ speakerId, startRecognition, send }: CaptionerOptions) {
  let queue = Promise.resolve()
  let waiting = 0
  let revision = 0
  let lastPartialSample = 0
  let running: Recognition | undefined
  let isCancelled = false

  async function recognise(pcm: Buffer): Promise<string> {
    running = startRecognition?.()
    running?.write(pcm)
    return (await running?.finish()) ?? describeBytes(pcm.length)
  }

  function caption({ startSample, endSample, chunks }: Utterance, state: 'partial' | 'final'): void {
    const pcm = Buffer.concat(chunks)
    const times = { startMs: toMs(startSample), endMs: toMs(endSample) }
    waiting += 1
    queue = queue
      .then(async () => {
        if (isCancelled) return
        const text = await recognise(pcm)
        revision += 1
        send({ segmentId: `${speakerId}-${startSample}`, revision, state, text, speakerId, ...times })
      })
      .catch((error: unknown) => void (isCancelled || console.error(error)))
      .finally(() => {
        waiting -= 1
      })
  }

  const splitter = createUtteranceSplitter({
    end: (utterance) => caption(utterance, 'final'),
    grow(utterance) {
      const newSamples = utterance.endSample - Math.max(lastPartialSample, utterance.startSample)
      if (waiting > 0 || newSamples < PARTIAL_INTERVAL_SAMPLES) return
      lastPartialSample = utterance.endSample
      caption(utterance, 'partial')
    },
  })

  return {
    hear: splitter.hear,
    /** Resolves once everything heard so far has its final caption. */
    finish(): Promise<void> {
      splitter.end()
      return queue
    },
    cancel(): void {
      isCancelled = true
      running?.cancel()
    },
  }
}
