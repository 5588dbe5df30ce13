/*
 * Streams 16-bit samples into a child process that encodes them to a file, then hands over that
 * file's bytes and deletes it. Samples go in through `write`; `finish` closes the input and waits
 * for the process to end, and must come before `consume`, which reads the complete file. Process
 * errors are kept in `failure` and thrown by the next `write` or `finish`. A caller that gives up
 * uses `abort` instead.
 */
import { type ChildProcessByStdio, spawn } from 'node:child_process'
import { readFile, rm } from 'node:fs/promises'
import type { Writable } from 'node:stream'

/** The encoder keeps up with the speech, so it has little left to do at the end. */
const FINISH_TIMEOUT_MS = 30_000

export interface M4aEncoderSettings {
  readonly executablePath: string
  readonly outputPath: string
  readonly inputSampleRate: number
  readonly outputSampleRate: number
  readonly channels: number
  readonly bitRate: number
}

/** Drives the helper `macos-ring-m4a-encoder`. `consume` and `abort` both delete its file. */
export class MacStreamingM4aEncoder {
  private readonly helper: ChildProcessByStdio<Writable, null, null>
  private readonly outputPath: string
  private readonly ended: Promise<void>
  private failure: Error | null = null
  private hasAudio = false

  constructor(settings: M4aEncoderSettings) {
    const { executablePath, outputPath, inputSampleRate, outputSampleRate, channels, bitRate } = settings
    const args = [inputSampleRate, outputSampleRate, channels, bitRate, outputPath].map(String)
    this.outputPath = outputPath
    this.helper = spawn(executablePath, args, { stdio: ['pipe', 'ignore', 'ignore'] })
    // Writing to a helper that has died fails; its exit says why.
    this.helper.stdin.on('error', () => {})
    this.helper.on('error', (error) => {
      this.failure ??= error
    })
    // Resolves on failure too, so `abort` can wait for the process without handling an error.
    this.ended = new Promise((resolve) => {
      this.helper.once('close', (code, signal) => {
        if (code !== 0) this.failure ??= new Error(`The M4A encoder ended with ${signal ?? code}.`)
        resolve()
      })
    })
  }

  write(samples: Int16Array): void {
    if (this.failure !== null) throw this.failure
    this.hasAudio ||= samples.length > 0
    // `slice` copies just these samples: the buffer behind a subarray also holds its neighbours,
    // and the caller may reuse its array while the write is queued.
    this.helper.stdin.write(new Uint8Array(samples.slice().buffer))
  }

  async finish(): Promise<void> {
    if (!this.hasAudio) throw Object.assign(new Error('The recording is empty.'), { code: 'ERR_RECORDING_EMPTY' })
    const timer = setTimeout(() => this.helper.kill(), FINISH_TIMEOUT_MS)
    this.helper.stdin.end()
    await this.ended
    clearTimeout(timer)
    if (this.failure !== null) throw this.failure
  }

  consume(): Promise<Uint8Array> {
    return readFile(this.outputPath).finally(() => rm(this.outputPath, { force: true }))
  }

  async abort(): Promise<void> {
    this.helper.kill()
    this.helper.stdin.destroy()
    // The file is removed after the process has ended, since a living one could still create or
    // write it.
    await this.ended
    await rm(this.outputPath, { force: true })
  }
}
