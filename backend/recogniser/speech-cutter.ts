import type { Purpose } from './protocol'

export const SAMPLE_RATE = 16_000
/** The voice detector's window. */
export const FRAME_SAMPLES = 512

const toFrames = (seconds: number) => Math.round((seconds * SAMPLE_RATE) / FRAME_SAMPLES)

/** The model hears at most 30 s at once. */
const MAX_SECONDS: Record<Purpose, number> = { dictation: 12, captions: 12, recording: 20 }
const QUIETEST_WITHIN_FRAMES = toFrames(5)
/** The detector is late, and words begin and end softly. */
const LEAD_FRAMES = toFrames(0.5)
const TAIL_FRAMES = toFrames(0.3)
const DETECTOR_DELAY_FRAMES = toFrames(0.1)

/** How long a pause must be for a cut, by what was said before it. More context gives better words and punctuation. */
const LIVE_PAUSES = [
  { fromSeconds: 11, pauseSeconds: 0.15 },
  { fromSeconds: 8, pauseSeconds: 0.3 },
  { fromSeconds: 4, pauseSeconds: 0.5 },
  { fromSeconds: 0, pauseSeconds: 1 },
]
const PAUSES: Record<Purpose, typeof LIVE_PAUSES> = {
  // Somebody who thinks for two seconds goes on with the same sentence, and whoever lets go of the key waits for what was
  // said since the last cut.
  dictation: [
    { fromSeconds: 7, pauseSeconds: 0.12 },
    { fromSeconds: 5, pauseSeconds: 0.25 },
    { fromSeconds: 3, pauseSeconds: 0.4 },
    { fromSeconds: 0, pauseSeconds: 3 },
  ],
  captions: LIVE_PAUSES,
  recording: LIVE_PAUSES,
}

/** Where speech begins and ends, counted from the start of the take. */
interface SpeechSpan {
  readonly startSample: number
  readonly endSample: number
}

/** Speech with some silence around it. */
export interface Stretch extends SpeechSpan {
  readonly samples: Float32Array
  readonly firstSample: number
}

export function join(chunks: readonly Float32Array[]): Float32Array {
  const all = new Float32Array(chunks.reduce((sum, { length }) => sum + length, 0))
  let length = 0
  for (const chunk of chunks) {
    all.set(chunk, length)
    length += chunk.length
  }
  return all
}

/** The middle of the quietest tenth of a second between two samples. */
export function findQuietestSample(samples: Float32Array, from: number, to: number): number {
  const length = SAMPLE_RATE / 10
  let quietest = { at: from, loudness: Infinity }
  for (let at = from; at + length <= to; at += length / 2) {
    const loudness = samples.subarray(at, at + length).reduce((sum, sample) => sum + sample * sample, 0)
    if (loudness < quietest.loudness) quietest = { at: at + length / 2, loudness }
  }
  return quietest.at
}

/**
 * Cuts speech into stretches that the model can hear at once, in pauses where there are any. Stretches never overlap, and
 * only silence is left out.
 */
export function createSpeechCutter(purpose: Purpose) {
  /** Since the last cut; before any speech, only the last ones. */
  let frames: Float32Array[] = []
  let firstFrame = 0
  /** Within `frames`: the first frame of speech and the one after the last. */
  let speech: { start: number; end: number } | null = null

  function drop(count: number): void {
    frames = frames.slice(count)
    firstFrame += count
  }

  function span(): SpeechSpan | null {
    if (speech === null) return null
    const start = Math.max(0, speech.start - DETECTOR_DELAY_FRAMES)
    return { startSample: (firstFrame + start) * FRAME_SAMPLES, endSample: (firstFrame + speech.end) * FRAME_SAMPLES }
  }

  function copy(count: number): Stretch | null {
    const spoken = span()
    if (spoken === null) return null
    const samples = join(frames.slice(0, count))
    const firstSample = firstFrame * FRAME_SAMPLES
    const endSample = Math.min(spoken.endSample, firstSample + samples.length)
    return { samples, firstSample, startSample: spoken.startSample, endSample }
  }

  function cutAt(count: number): Stretch | null {
    const stretch = copy(count)
    drop(count)
    speech =
      speech !== null && speech.end - DETECTOR_DELAY_FRAMES > count ? { start: 0, end: speech.end - count } : null
    return stretch
  }

  function cutAtQuietest(from: number, to: number): Stretch | null {
    const samples = join(frames.slice(0, to))
    return cutAt(Math.round(findQuietestSample(samples, from * FRAME_SAMPLES, samples.length) / FRAME_SAMPLES))
  }

  /** With the silence that belongs to the last word. */
  const speechLength = () => Math.min(frames.length, (speech?.end ?? 0) + TAIL_FRAMES)

  return {
    /** Returns a stretch when this frame completes one. */
    hear(frame: Float32Array, isSpeech: boolean): Stretch | null {
      frames.push(frame)
      if (isSpeech) speech = { start: speech?.start ?? frames.length - 1, end: frames.length }
      if (speech === null) {
        drop(Math.max(0, frames.length - LEAD_FRAMES))
        return null
      }
      const saidSeconds = ((speech.end - speech.start) * FRAME_SAMPLES) / SAMPLE_RATE
      const pauseSeconds = PAUSES[purpose].find(({ fromSeconds }) => saidSeconds >= fromSeconds)?.pauseSeconds ?? 0
      // The next word may already have begun, softly.
      if (frames.length - speech.end >= toFrames(pauseSeconds)) {
        return cutAtQuietest(speech.end - DETECTOR_DELAY_FRAMES, speechLength())
      }
      if (frames.length < toFrames(MAX_SECONDS[purpose])) return null
      return cutAtQuietest(frames.length - QUIETEST_WITHIN_FRAMES, frames.length)
    },

    /** Where somebody has spoken since the last cut. */
    span,
    copy: () => copy(speechLength()),
    /** For how long nothing has been said. */
    silentSeconds: () => ((frames.length - (speech?.end ?? 0)) * FRAME_SAMPLES) / SAMPLE_RATE,
    /** Nothing before this sample is part of a later stretch. */
    firstSample: () => firstFrame * FRAME_SAMPLES,
    end: () => cutAt(speechLength()),
  }
}
