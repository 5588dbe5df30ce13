import { decodeAudio } from '../speech/decode-audio'
import { readChannel } from '../speech/read-channel'
import type { ListenOptions, Recognition } from '../speech/recognition'
import { removeEcho } from './remove-echo'

const BYTES_PER_MS = 32

interface Sentence {
  readonly start: number
  readonly end: number
  readonly text: string
}

/** What is known of each channel, so that a transcription that was interrupted goes on. */
export type TranscriptSoFar = { untilMs: number; sentences: Sentence[] }[]

export interface Transcript {
  readonly durationMs: number
  readonly sentences: (Sentence & { id: string; speaker: number })[]
}

interface TranscribeOptions {
  readonly file: string
  /** One for each channel, whose speakers then differ. */
  readonly soFar: TranscriptSoFar
  readonly signal: AbortSignal
  /** Null while nothing recognises speech. */
  listen(options: Pick<ListenOptions, 'onPassage'>): Recognition | null
  onProgress(): void
}

/** A sentence or two an entry. Returns null when nothing recognises speech. */
export async function transcribeFile(options: TranscribeOptions): Promise<Transcript | null> {
  const { file, soFar, signal, listen, onProgress } = options
  const count = soFar.length === 2 ? 2 : 1
  const channels = soFar.map((known) => {
    const firstMs = known.untilMs
    const recognition = listen({
      onPassage({ state, text, startMs, endMs }) {
        if (state === 'partial' || signal.aborted) return
        known.untilMs = firstMs + endMs
        if (text !== '') known.sentences.push({ start: firstMs + startMs, end: firstMs + endMs, text })
        onProgress()
      },
    })
    return { recognition, firstByte: firstMs * BYTES_PER_MS }
  })
  const cancel = () => {
    for (const { recognition } of channels) recognition?.cancel()
  }
  signal.addEventListener('abort', cancel)

  try {
    let heardBytes = 0
    const sound = decodeAudio(file, count, signal)
    for await (const pcm of count === 2 ? removeEcho(sound) : sound) {
      for (const [index, { recognition, firstByte }] of channels.entries()) {
        const own = readChannel(pcm, index, count)
        recognition?.write(own.subarray(Math.max(0, firstByte - heardBytes)))
        await recognition?.hasRoom()
      }
      heardBytes += pcm.length / count
    }
    const texts = await Promise.all(channels.map(({ recognition }) => recognition?.finish() ?? null))
    signal.throwIfAborted()
    return texts.includes(null)
      ? null
      : { durationMs: Math.round(heardBytes / BYTES_PER_MS), sentences: mergeSentences(soFar) }
  } catch (error) {
    cancel()
    throw error
  } finally {
    signal.removeEventListener('abort', cancel)
  }
}

/** Each sentence has a start of its own, also where both channels hear one at once: pages tell them apart by their times. */
export function mergeSentences(soFar: TranscriptSoFar): Transcript['sentences'] {
  let lastStart = -1
  return soFar
    .flatMap(({ sentences }, speaker) => sentences.map((sentence) => ({ ...sentence, speaker })))
    .sort((a, b) => a.start - b.start)
    .map((sentence, index) => {
      lastStart = Math.max(sentence.start, lastStart + 1)
      return { id: `s${index + 1}`, ...sentence, start: lastStart, end: Math.max(sentence.end, lastStart + 1) }
    })
}
