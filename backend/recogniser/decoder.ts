import { availableParallelism } from 'node:os'
import path from 'node:path'
import { OfflineRecognizer, Vad } from 'sherpa-onnx-node'
import { joinTexts } from './join-texts'
import { type ChineseScript, toModelLanguage } from './model-languages'
import type { Purpose } from './protocol'
import { FRAME_SAMPLES, findQuietestSample, SAMPLE_RATE } from './speech-cutter'
import { isStuck, tidyText } from './tidy-text'

/** Who comes first when several wait. */
const ORDER: readonly Purpose[] = ['dictation', 'captions', 'recording']

export interface DecodingRequest {
  readonly samples: Float32Array
  /** As the model names it; null to find it out. */
  readonly language: string | null
  readonly script: ChineseScript
  readonly purpose: Purpose
}

export interface Decoded {
  readonly text: string
  readonly language: string
  /** The text in parts, with their times from the first sample. */
  readonly segments: readonly { readonly text: string; readonly startSample: number }[]
}

export type Decoder = ReturnType<typeof createDecoder>

const MIN_DIVIDED_SAMPLES = 3 * SAMPLE_RATE

/** The model, which hears one stretch at a time on half of the machine's cores. */
export function createDecoder(modelFolder: string) {
  const inModel = (name: string) => path.join(modelFolder, name)
  const waiting: { request: DecodingRequest; resolve(decoded: Decoded): void; reject(error: unknown): void }[] = []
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

  async function run(request: DecodingRequest): Promise<Decoded> {
    const { samples, language, script } = request
    recogniser.setConfig(configure(language))
    const stream = recogniser.createStream()
    // Fast speech has more than the 6 that are usual.
    stream.setOption('max_tokens_per_second', '15')
    stream.acceptWaveform({ samples, sampleRate: SAMPLE_RATE })
    const heard = await recogniser.decodeAsync(stream)
    if (isStuck(heard.text) && samples.length >= MIN_DIVIDED_SAMPLES) {
      // From less speech the model may find another language.
      return runHalves({ ...request, language: language ?? toModelLanguage(heard.lang) })
    }
    const tidy = (text: string) => tidyText(text, heard.lang, script)
    const starts = heard.segment_timestamps ?? []
    const segments = (heard.segment_texts ?? []).map((text, index) => ({
      text: tidy(text),
      startSample: Math.round((starts[index] ?? 0) * SAMPLE_RATE),
    }))
    return { text: tidy(heard.text), language: heard.lang, segments }
  }

  /** What makes the model stumble is then in one of them only. */
  async function runHalves(request: DecodingRequest): Promise<Decoded> {
    const { samples } = request
    const middle = findQuietestSample(samples, Math.floor(samples.length * 0.3), Math.floor(samples.length * 0.7))
    const first = await run({ ...request, samples: samples.subarray(0, middle) })
    const second = await run({ ...request, samples: samples.subarray(middle) })
    const later = second.segments.map(({ text, startSample }) => ({ text, startSample: startSample + middle }))
    const text = joinTexts([first.text, second.text].filter((each) => each !== ''))
    return { text, language: first.language, segments: [...first.segments, ...later] }
  }

  async function work(): Promise<void> {
    if (current !== null) return
    for (let next = takeMostUrgent(); next !== undefined; next = takeMostUrgent()) {
      current = next.request.purpose
      await run(next.request).then(next.resolve, next.reject)
    }
    current = null
  }

  function takeMostUrgent() {
    const purpose = ORDER.find((each) => waiting.some(({ request }) => request.purpose === each))
    const index = waiting.findIndex(({ request }) => request.purpose === purpose)
    return index < 0 ? undefined : waiting.splice(index, 1)[0]
  }

  return {
    /** Whether nothing is under way that is as urgent. */
    isFreeFor(purpose: Purpose): boolean {
      const underWay = [current, ...waiting.map(({ request }) => request.purpose)]
      return !underWay.some((each) => each !== null && ORDER.indexOf(each) <= ORDER.indexOf(purpose))
    },
    decode: (request: DecodingRequest) =>
      new Promise<Decoded>((resolve, reject) => {
        waiting.push({ request, resolve, reject })
        void work()
      }),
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
