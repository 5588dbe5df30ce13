import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'

/** A stretch of speech in one channel, as 16-bit mono chunks. */
export interface Utterance {
  readonly startSample: number
  endSample: number
  readonly chunks: Uint8Array[]
}

const SPEECH_RMS = 200
const END_SILENCE_SAMPLES = 0.6 * PCM_SAMPLE_RATE
const MAX_SAMPLES = 10 * PCM_SAMPLE_RATE

function isSpeech(samples: Int16Array): boolean {
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length) >= SPEECH_RMS
}

/** Cuts one channel into utterances at the speaker's pauses. */
export function createUtteranceSplitter(on: { grow(utterance: Utterance): void; end(utterance: Utterance): void }) {
  let current: Utterance | null = null
  /** The chunk before the first loud one, which holds the soft onset of the first word. */
  let lead: Uint8Array[] = []
  let lastSpeechSample = 0

  function end(): void {
    if (current !== null) on.end(current)
    current = null
    lead = []
  }

  function hear(startSample: number, samples: Int16Array): void {
    const chunk = new Uint8Array(samples.buffer)
    const endSample = startSample + samples.length
    if (current !== null && current.endSample !== startSample) end()
    if (isSpeech(samples)) {
      current ??= { startSample, endSample, chunks: lead }
      lastSpeechSample = endSample
    }
    if (current === null) {
      lead = [chunk]
      return
    }
    current.chunks.push(chunk)
    current.endSample = endSample
    if (endSample - lastSpeechSample >= END_SILENCE_SAMPLES || endSample - current.startSample >= MAX_SAMPLES) end()
    else on.grow(current)
  }

  return { hear, end }
}
