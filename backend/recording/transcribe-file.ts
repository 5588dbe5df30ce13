import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { StartRecognition } from '../speech/recogniser'
import { describeBytes } from '../speech/speech-jobs'

const BYTES_PER_MS = 32
const SLICE_BYTES = 10_000 * BYTES_PER_MS

export interface Transcript {
  readonly durationMs: number
  readonly sentences: { id: string; start: number; end: number; text: string; speaker: number }[]
}

/** Any recording as 16-bit mono PCM at 16 kHz, ten seconds at a time. */
async function* decodeSlices(file: string): AsyncGenerator<Buffer> {
  const form = ['-f', 's16le', '-ar', '16000', '-ac', '1']
  const decoder = spawn('ffmpeg', ['-loglevel', 'error', '-i', file, ...form, '-'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  await once(decoder, 'spawn')
  const closed = once(decoder, 'close')
  try {
    let pending = Buffer.alloc(0)
    for await (const pcm of decoder.stdout) {
      pending = Buffer.concat([pending, pcm])
      for (; pending.length >= SLICE_BYTES; pending = pending.subarray(SLICE_BYTES)) {
        yield pending.subarray(0, SLICE_BYTES)
      }
    }
    const [exitCode] = await closed
    if (exitCode !== 0) throw new Error('The recording cannot be decoded')
    if (pending.length > 0) yield pending
  } finally {
    decoder.kill()
  }
}

async function recognise(pcm: Buffer, startRecognition: StartRecognition | null): Promise<string> {
  if (pcm.every((byte) => byte === 0)) return ''
  const recognition = startRecognition?.()
  recognition?.write(pcm)
  return (await recognition?.finish()) ?? describeBytes(pcm.length)
}

/** One sentence for each ten seconds in which something was said. */
export async function transcribeFile(file: string, startRecognition: StartRecognition | null): Promise<Transcript> {
  const sentences: Transcript['sentences'] = []
  let end = 0
  for await (const pcm of decodeSlices(file)) {
    const start = end
    end += Math.ceil(pcm.length / BYTES_PER_MS)
    const text = (await recognise(pcm, startRecognition)).trim()
    if (text !== '') sentences.push({ id: `s${sentences.length + 1}`, start, end, text, speaker: 0 })
  }
  return { durationMs: end, sentences }
}
