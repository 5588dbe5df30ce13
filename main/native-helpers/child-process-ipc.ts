import type { ChildProcess } from 'node:child_process'

/**
 * Adds a chunk of a helper's output to what was left of the previous one. LF and CR LF end a line, a lone CR does not;
 * lines come back trimmed and without blank ones.
 */
export function consumeBufferedUtf8Lines(pending: string, chunk: string): { nextBuffer: string; lines: string[] } {
  const pieces = (pending + chunk).split(/\r?\n/)
  const nextBuffer = pieces.pop() ?? ''
  return { nextBuffer, lines: pieces.map((piece) => piece.trim()).filter((line) => line !== '') }
}

export function canWriteToChildStdin(child: ChildProcess | null | undefined): boolean {
  const stdin = child?.stdin
  return !!stdin && !child.killed && stdin.writable && !stdin.destroyed && !stdin.writableEnded
}

/**
 * Writes one command line. Returns a synchronous write error, if any; a helper that has exited is not an error here.
 */
export function tryWriteChildJsonCommand(child: ChildProcess | null | undefined, command: object): Error | null {
  if (!canWriteToChildStdin(child)) return null
  try {
    child?.stdin?.write(`${JSON.stringify(command)}\n`)
    return null
  } catch (error) {
    return error instanceof Error ? error : new Error(String(error))
  }
}

/** The helper died between the check and the write; its exit is reported by the process itself. */
function isPipeWriteIgnorableError(error: NodeJS.ErrnoException): boolean {
  return error.code === 'EPIPE' || error.code === 'ERR_STREAM_DESTROYED'
}

export function attachChildStdinErrorGuard(child: ChildProcess, handler: (error: Error) => void): void {
  child.stdin?.on('error', (error) => {
    if (!isPipeWriteIgnorableError(error)) handler(error)
  })
}
