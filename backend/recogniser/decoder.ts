import { availableParallelism } from 'node:os'
import path from 'node:path'
import { OfflineRecognizer, type OfflineResult, Vad } from 'sherpa-onnx-node'
import { type Decoded, hearStretch, type SpokenStretch } from './hear-stretch'
import type { Purpose } from './protocol'
import { FRAME_SAMPLES, SAMPLE_RATE } from './speech-cutter'

/** Who comes first when several wait. */
const ORDER: readonly Purpose[] = ['dictation', 'captions', 'recording']

export interface DecodingRequest extends SpokenStretch {
  readonly purpose: Purpose
}

interface Waiting {
  readonly samples: Float32Array
  readonly language: string | null
  readonly purpose: Purpose
  resolve(heard: OfflineResult): void
  reject(error: unknown): void
}

export type Decoder = ReturnType<typeof createDecoder>

/**
 * The model, which is asked one thing at a time, on half of the machine's cores. A stretch may take several questions:
 * somebody who dictates waits for one of a recording's, not for all.
 */
export function createDecoder(modelFolder: string) {
  const inModel = (name: string) => path.join(modelFolder, name)
  const waiting: Waiting[] = []
  let current: Purpose | null = null

  function configure(language: string | null): ConstructorParameters<typeof OfflineRecognizer>[0] {
    const encoder = inModel('base-encoder.int8.onnx')
    const decoder = inModel('base-decoder.int8.onnx')
    return {
      featConfig: { sampleRate: SAMPLE_RATE, featureDim: 80 },
      modelConfig: {
        whisper: {
          encoder,
          decoder,
          language: language ?? '',
          task: 'transcribe',
          // Without them the model sometimes ends at a pause and leaves out the rest.
          enableSegmentTimestamps: 1,
        },
        tokens: inModel('base-tokens.txt'),
        numThreads: Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2))),
      },
    }
  }

  const recogniser = new OfflineRecognizer(configure(null))

  async function listen(samples: Float32Array, language: string | null) {
    recogniser.setConfig(configure(language))
    const stream = recogniser.createStream()
    // Fast speech has more than the 6 that are usual.
    stream.setOption('max_tokens_per_second', '15')
    // All of them.
    if (language === null) stream.setOption('top_k_langs', '99')
    stream.acceptWaveform({ samples, sampleRate: SAMPLE_RATE })
    return recogniser.decodeAsync(stream)
  }

  async function work(): Promise<void> {
    if (current !== null) return
    for (let next = takeMostUrgent(); next !== undefined; next = takeMostUrgent()) {
      current = next.purpose
      await listen(next.samples, next.language).then(next.resolve, next.reject)
    }
    current = null
  }

  function takeMostUrgent() {
    const purpose = ORDER.find((each) => waiting.some((one) => one.purpose === each))
    const index = waiting.findIndex((one) => one.purpose === purpose)
    return index < 0 ? undefined : waiting.splice(index, 1)[0]
  }

  return {
    /** Whether nothing is under way that is as urgent. */
    isFreeFor(purpose: Purpose): boolean {
      const underWay = [current, ...waiting.map(({ purpose }) => purpose)]
      return !underWay.some((each) => each !== null && ORDER.indexOf(each) <= ORDER.indexOf(purpose))
    },
    decode({ purpose, ...stretch }: DecodingRequest): Promise<Decoded> {
      const ask = (samples: Float32Array, language: string | null) =>
        new Promise<OfflineResult>((resolve, reject) => {
          waiting.push({ samples, language, purpose, resolve, reject })
          void work()
        })
      return hearStretch(ask, stretch)
    },
  }
}

/** Tells for one frame after the other whether somebody speaks. */
export function createVoiceDetector(modelFolder: string): (frame: Float32Array) => boolean {
  const detector = new Vad(
    {
      sileroVad: {
        model: path.join(modelFolder, 'silero_vad.onnx'),
        // A short soft "yes" counts, too.
        threshold: 0.35,
        minSpeechDuration: 0.05,
        minSilenceDuration: 0.1,
        // The cutter decides that.
        maxSpeechDuration: 3600,
        windowSize: FRAME_SAMPLES,
      },
      sampleRate: SAMPLE_RATE,
      numThreads: 1,
    },
    30,
  )
  return (frame) => {
    detector.acceptWaveform(frame)
    while (!detector.isEmpty()) detector.pop()
    return detector.isDetected()
  }
}
