import { spawn } from 'node:child_process'
import {
  attachChildStdinErrorGuard,
  canWriteToChildStdin,
  consumeBufferedUtf8Lines,
  tryWriteChildJsonCommand,
} from './child-process-ipc'

/** How a helper ended: its exit code, or the signal that ended it. */
export interface HelperExitInfo {
  readonly code: number | null
  readonly signal: string | null
}

export type HelperStatus =
  | { readonly kind: 'idle' | 'starting' | 'ready' }
  | { readonly kind: 'error' | 'missing_binary' | 'permission_error'; readonly message: string }
  /** The key listener waits for another application, which the message names. */
  | { readonly kind: 'taken'; readonly message: string }

export interface HelperProcessOptions {
  readonly path: string
  readonly args?: readonly string[]
  /** The longest line that may still be unfinished, in characters. */
  readonly maxPendingLength?: number
  onLine(line: string): void
  /** The unfinished line grew past the limit; the rest of the output is no longer read. */
  onOverflow(): void
  /** Writing to its input failed for a reason other than its exit. */
  onInputError(error: Error): void
  /** It could not be started or signalled. `onExit` does not follow. */
  onError(error: Error): void
  /** Its process exited; output may still arrive while something else holds the pipe open. */
  onExited?(): void
  /** It ended, and all of its output has been read. */
  onExit(info: HelperExitInfo): void
}

export interface HelperProcess {
  isWritable(): boolean
  /** Hands one command line to the helper; false when it did not take it. */
  write(command: object): boolean
  endInput(): void
  kill(signal: NodeJS.Signals): void
  /** From now on nothing that the helper says or does is reported. */
  detach(): void
}

export type StartHelperProcess = (options: HelperProcessOptions) => HelperProcess

const MAX_PENDING_LENGTH = 1024 * 1024

/** Starts a helper program that speaks JSON lines: commands on its standard input, events on its standard output. */
export const startHelperProcess: StartHelperProcess = (options) => {
  const { maxPendingLength = MAX_PENDING_LENGTH } = options
  const child = spawn(options.path, options.args ?? [], { stdio: 'pipe' })
  let attached = true
  let reading = true
  let pending = ''

  function report(callback: () => void): void {
    if (attached) callback()
  }

  function readChunk(chunk: string): void {
    if (!reading) return
    const { nextBuffer, lines } = consumeBufferedUtf8Lines(pending, chunk)
    pending = nextBuffer
    if (pending.length > maxPendingLength) {
      reading = false
      pending = ''
      report(options.onOverflow)
      return
    }
    for (const line of lines) report(() => options.onLine(line))
  }

  function end(callback: () => void): void {
    report(callback)
    attached = false
  }

  attachChildStdinErrorGuard(child, (error) => report(() => options.onInputError(error)))
  child.stdout.setEncoding('utf8').on('data', readChunk)
  child.stderr.resume()
  child.on('error', (error) => end(() => options.onError(error)))
  child.on('exit', () => report(() => options.onExited?.()))
  child.on('close', (code, signal) => end(() => options.onExit({ code, signal })))

  return {
    isWritable: () => canWriteToChildStdin(child),
    write: (command) => canWriteToChildStdin(child) && tryWriteChildJsonCommand(child, command) === null,
    endInput: () => child.stdin.end(),
    kill: (signal) => child.kill(signal),
    detach() {
      attached = false
    },
  }
}
