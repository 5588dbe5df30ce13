import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { PROCESS_EXIT_MESSAGE } from './system-audio-error'

export const SAMPLE_RATE = 16_000
export const CHUNK_MS = 200
const BYTES_PER_SAMPLE = 2
export const BYTES_PER_MS = (SAMPLE_RATE / 1000) * BYTES_PER_SAMPLE
const CHUNK_BYTES = CHUNK_MS * BYTES_PER_MS
/** A helper that says nothing for this long counts as started, and is left to the watchdog. */
const READY_TIMEOUT_MS = 5000
const KILL_AFTER_MS = 1000

export interface CaptureListener {
  onChunk(chunk: Uint8Array): void
  /** The capture ended by itself after it had started. */
  onError(error: Error): void
}

export interface RunningCapture {
  /** The listener is not called from here on. */
  stop(): Promise<void>
}

export type StartCapture = (listener: CaptureListener) => Promise<RunningCapture>

export const hasSignal = (chunk: Uint8Array): boolean => chunk.some((byte) => byte !== 0)

/**
 * Runs the capture helper. It writes samples to stdout, and "ready" or the reason of its failure to stderr.
 * It ends when its stdin closes, so it never outlives the application.
 */
export function startCaptureProcess(executable: string | null, listener: CaptureListener): Promise<RunningCapture> {
  if (executable === null) return Promise.reject(new Error('the capture helper is missing'))
  const child = spawn(executable)
  let state: 'starting' | 'running' | 'ended' = 'starting'
  let rest: Buffer = Buffer.alloc(0)
  let lastLine = ''

  child.stdout.on('data', (data: Buffer) => {
    rest = Buffer.concat([rest, data])
    for (; rest.length >= CHUNK_BYTES; rest = rest.subarray(CHUNK_BYTES)) {
      // Copied, because IPC would send the whole buffer behind a view.
      if (state !== 'ended') listener.onChunk(new Uint8Array(rest.subarray(0, CHUNK_BYTES)))
    }
  })

  async function stop(): Promise<void> {
    if (state === 'ended') return
    state = 'ended'
    const killer = setTimeout(() => child.kill('SIGKILL'), KILL_AFTER_MS)
    child.kill('SIGTERM')
    if (child.exitCode === null && child.signalCode === null) await once(child, 'exit')
    clearTimeout(killer)
  }

  return new Promise((resolve, reject) => {
    const timer = setTimeout(begin, READY_TIMEOUT_MS)
    function begin(): void {
      clearTimeout(timer)
      if (state === 'starting') state = 'running'
      resolve({ stop })
    }
    function end(error: Error): void {
      const wasRunning = state === 'running'
      state = 'ended'
      clearTimeout(timer)
      if (wasRunning) listener.onError(error)
      else reject(error)
    }
    createInterface({ input: child.stderr }).on('line', (line) => {
      if (line === 'ready') begin()
      else lastLine = line
    })
    child.on('error', end)
    child.on('close', (code) => end(new Error(`${PROCESS_EXIT_MESSAGE} ${code}: ${lastLine}`)))
  })
}
