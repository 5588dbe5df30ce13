import { execFile, spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { PassThrough } from 'node:stream'
import { promisify } from 'node:util'
import { z } from 'zod'
import { encodeWavHeader, WAV_MAX_PCM_BYTES } from '#shared/audio/wav'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import type { Recognition } from './recognition'

const run = promisify(execFile)

const helperEventSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('status'), state: z.string() }),
  z.object({ type: z.literal('transcription'), text: z.string() }),
  z.object({ type: z.literal('error'), message: z.string() }),
])

/** Recognises one take, and knows no times. */
export type StartProgram = () => Omit<Recognition, 'hasRoom'>

/**
 * Runs `program` for each take. It reads a WAV stream from a named pipe, so it finishes shortly after the speaker
 * however long the take is.
 */
export function createProgramRecogniser(program: string): StartProgram {
  return () => {
    const audio = new PassThrough()
    const stop = new AbortController()
    const text = recognise(program, audio, stop.signal)
    // A caller that cancels no longer waits for the text.
    text.catch(() => {})
    // The length of the take is not known yet.
    audio.write(encodeWavHeader(WAV_MAX_PCM_BYTES))
    return {
      write: (pcm) => audio.write(pcm),
      finish: () => {
        audio.end()
        return text
      },
      cancel: () => stop.abort(),
    }
  }
}

async function recognise(program: string, audio: PassThrough, signal: AbortSignal): Promise<string | null> {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-speech-'))
  const pipe = path.join(folder, 'speech.wav')
  try {
    await run('mkfifo', [pipe], { signal })
    // Opening a pipe blocks until it has a reader, which must not tie up one of our threads.
    const writer = spawn('sh', ['-c', 'exec cat > "$0"', pipe], { stdio: ['pipe', 'ignore', 'ignore'], signal })
    writer.on('error', () => {})
    writer.stdin.on('error', () => {})
    audio.pipe(writer.stdin)
    try {
      return await runHelper(program, pipe, signal)
    } finally {
      writer.kill()
    }
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

function runHelper(program: string, file: string, signal: AbortSignal): Promise<string | null> {
  return new Promise((resolve, reject) => {
    const helper = spawn(program, { stdio: ['pipe', 'pipe', 'ignore'], signal })
    let isReady = false
    let text: string | undefined
    let failure = 'The recogniser ended without a text'
    helper.stdin.on('error', () => {})
    createInterface({ input: helper.stdout }).on('line', (line) => {
      // A helper may send events that we do not know.
      const event = parseJsonAs(helperEventSchema, line)
      if (event?.type === 'transcription') text = event.text
      else if (event?.type === 'error') failure = event.message
      else if (event?.state === 'ready' && !isReady) {
        isReady = true
        helper.stdin.end(`${JSON.stringify({ type: 'transcribe', path: file })}\n`)
      }
    })
    helper.on('error', reject)
    helper.on('close', () => {
      if (text !== undefined) resolve(text)
      else if (!isReady) resolve(null)
      else reject(new Error(failure))
    })
  })
}
