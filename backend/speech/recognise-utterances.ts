import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import { joinTexts } from '../recogniser/join-texts'
import type { StartProgram } from './program-recogniser'
import type { ListenOptions, Recognition } from './recognition'
import { createUtteranceSplitter, type Utterance } from './utterances'

const PARTIAL_INTERVAL_SAMPLES = 1.5 * PCM_SAMPLE_RATE
const CHUNK_BYTES = 0.1 * PCM_SAMPLE_RATE * 2

const toMs = (sample: number) => Math.round((sample * 1000) / PCM_SAMPLE_RATE)

/** Passages from a recogniser that only gives whole texts. A partial one is a run over what was said so far. */
export function recogniseUtterances(startProgram: StartProgram, { purpose, onPassage }: ListenOptions): Recognition {
  const texts: string[] = []
  let queue = Promise.resolve()
  let waiting = 0
  let lastPartialSample = 0
  let heardSamples = 0
  let rest = Buffer.alloc(0)
  let running: ReturnType<StartProgram> | undefined
  let isCancelled = false
  let isMissing = false

  async function recognise({ startSample, endSample }: Utterance, pcm: Buffer, state: 'partial' | 'final') {
    if (isCancelled || isMissing) return
    running = startProgram()
    running.write(pcm)
    const text = await running.finish()
    isMissing = text === null
    if (text === null) return
    if (state === 'final' && text.trim() !== '') texts.push(text.trim())
    onPassage?.({ state, text, startMs: toMs(startSample), endMs: toMs(endSample) })
  }

  function enqueue(utterance: Utterance, state: 'partial' | 'final'): void {
    const now = { ...utterance }
    const pcm = Buffer.concat(utterance.chunks)
    waiting += 1
    queue = queue
      .then(() => recognise(now, pcm, state))
      .finally(() => {
        waiting -= 1
      })
    queue.catch(() => {})
  }

  const splitter = createUtteranceSplitter({
    end: (utterance) => enqueue(utterance, 'final'),
    grow(utterance) {
      const newSamples = utterance.endSample - Math.max(lastPartialSample, utterance.startSample)
      if (purpose !== 'captions' || waiting > 0 || newSamples < PARTIAL_INTERVAL_SAMPLES) return
      lastPartialSample = utterance.endSample
      enqueue(utterance, 'partial')
    },
  })

  function hear(chunk: Buffer): void {
    const samples = new Int16Array(Uint8Array.from(chunk).buffer)
    splitter.hear(heardSamples, samples)
    heardSamples += samples.length
  }

  return {
    write(pcm) {
      rest = Buffer.concat([rest, pcm])
      for (; rest.length >= CHUNK_BYTES; rest = rest.subarray(CHUNK_BYTES)) hear(rest.subarray(0, CHUNK_BYTES))
    },
    hasRoom: () => queue,
    async finish() {
      if (rest.length >= 2) hear(rest.subarray(0, rest.length - (rest.length % 2)))
      splitter.end()
      await queue
      return isMissing ? null : joinTexts(texts)
    },
    cancel() {
      isCancelled = true
      running?.cancel()
    },
  }
}
