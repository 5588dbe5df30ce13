import { spawn } from 'node:child_process'

export interface HelperJobOptions {
  /** The most characters accepted on standard output, in total. */
  readonly maxOutput: number
  /** The time between the terminate signal and the kill signal. */
  readonly killAfterMs?: number
  /** For a helper that takes the end of its input as a cancellation. */
  readonly keepStdinOpen?: boolean
  /** Called for each complete line. "stop" ends the job. */
  parseLine?(line: string): 'stop' | undefined
}

export type HelperOutcome =
  | { readonly kind: 'cancelled' }
  | { readonly kind: 'spawn-failed'; readonly error: NodeJS.ErrnoException }
  /** Stopped by us: too much output, "stop" from the line parser, or a broken standard input. */
  | { readonly kind: 'killed' }
  /** `rest` is the output after the last newline. */
  | { readonly kind: 'exited'; readonly code: number | null; readonly rest: string }

/** Runs a native helper for one request. Never rejects, and resolves only once the process has closed. */
export async function runHelper(
  executable: string,
  request: string,
  signal: AbortSignal,
  options: HelperJobOptions,
): Promise<HelperOutcome> {
  if (signal.aborted) return { kind: 'cancelled' }
  try {
    return await superviseHelper(executable, request, signal, options)
  } catch (error) {
    // Node reports some start failures, such as a file that is not a program, by throwing.
    return { kind: 'spawn-failed', error: error instanceof Error ? error : new Error(String(error)) }
  }
}

function superviseHelper(
  executable: string,
  request: string,
  signal: AbortSignal,
  { maxOutput, parseLine, killAfterMs = 2000, keepStdinOpen = false }: HelperJobOptions,
): Promise<HelperOutcome> {
  const child = spawn(executable, [], { stdio: ['pipe', 'pipe', 'ignore'] })
  let reason: HelperOutcome | undefined
  let killTimer: NodeJS.Timeout | undefined
  let outputLength = 0
  let rest = ''

  function stop(kind: 'cancelled' | 'killed'): void {
    reason ??= { kind }
    child.kill('SIGTERM')
    killTimer ??= setTimeout(() => child.kill('SIGKILL'), killAfterMs).unref()
  }

  function readOutput(chunk: string): void {
    if (reason !== undefined) return
    outputLength += chunk.length
    const lines = (rest + chunk).split('\n')
    rest = lines.pop() ?? ''
    if (outputLength > maxOutput || lines.some((line) => parseLine?.(line) === 'stop')) stop('killed')
  }

  child.on('error', (error) => {
    reason = { kind: 'spawn-failed', error }
  })
  child.stdin.on('error', () => stop('killed'))
  child.stdout.setEncoding('utf8').on('data', readOutput)
  const cancel = () => stop('cancelled')
  signal.addEventListener('abort', cancel)
  if (keepStdinOpen) child.stdin.write(request)
  else child.stdin.end(request)

  return new Promise((resolve) => {
    child.on('close', (code) => {
      signal.removeEventListener('abort', cancel)
      clearTimeout(killTimer)
      resolve(signal.aborted ? { kind: 'cancelled' } : (reason ?? { kind: 'exited', code, rest }))
    })
  })
}
