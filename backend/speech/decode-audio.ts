import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { convertOnMac } from './convert-on-mac'

export class UndecodableAudio extends Error {}

async function* runFfmpeg(file: string, channels: 1 | 2, signal?: AbortSignal): AsyncGenerator<Buffer> {
  const form = ['-f', 's16le', '-ar', '16000', '-ac', String(channels)]
  const decoder = spawn('ffmpeg', ['-loglevel', 'error', '-i', file, ...form, '-'], {
    stdio: ['ignore', 'pipe', 'ignore'],
    signal,
  })
  await once(decoder, 'spawn')
  // An abort is noticed when the sound ends too early.
  decoder.on('error', () => {})
  const closed = new Promise<number | null>((resolve) => decoder.once('close', resolve))
  try {
    yield* decoder.stdout
    const exitCode = await closed
    signal?.throwIfAborted()
    if (exitCode !== 0) throw new UndecodableAudio('The recording cannot be decoded')
  } finally {
    decoder.kill()
  }
}

async function* runConverter(file: string, channels: 1 | 2, signal?: AbortSignal): AsyncGenerator<Buffer> {
  try {
    yield* convertOnMac(file, channels, { signal })
  } catch (error) {
    signal?.throwIfAborted()
    // The converter ran and refused the file. Anything else, such as a full disk, says nothing about the file.
    const isRefused = error instanceof Error && 'code' in error && typeof error.code === 'number'
    throw isRefused ? new UndecodableAudio('The recording cannot be decoded') : error
  }
}

/** Any recording as 16-bit PCM at 16 kHz, in whole frames. */
export async function* decodeAudio(file: string, channels: 1 | 2, signal?: AbortSignal): AsyncGenerator<Buffer> {
  const decode = process.platform === 'darwin' ? runConverter : runFfmpeg
  const frameBytes = 2 * channels
  let rest: Buffer = Buffer.alloc(0)
  for await (const chunk of decode(file, channels, signal)) {
    const pcm = rest.length === 0 ? chunk : Buffer.concat([rest, chunk])
    const wholeBytes = pcm.length - (pcm.length % frameBytes)
    rest = pcm.subarray(wholeBytes)
    yield pcm.subarray(0, wholeBytes)
  }
}
