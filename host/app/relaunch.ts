import { spawn } from 'node:child_process'
import path from 'node:path'

/**
 * Runs the next instance as a child of this process, which only waits, so that whoever started the application can
 * still signal it and read its exit code.
 */
export function runSuccessor(command: string, args: string[]): Promise<number> {
  const hook = path.join(__dirname, 'hook.cjs')
  const child = spawn(command, ['--require', hook, ...args], {
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    env: { ...process.env, HOST_RELAUNCHED: '1' },
  })
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) {
    process.removeAllListeners(signal)
    process.on(signal, () => child.kill(signal))
  }
  return new Promise((resolve) => {
    child.on('error', () => resolve(1))
    child.once('exit', (code) => resolve(code ?? 1))
  })
}

/** Exits when the instance that relaunched this one is killed. */
export function followPredecessor(): void {
  if (process.env.HOST_RELAUNCHED === undefined) return
  process.on('disconnect', () => process.exit(1))
  process.channel?.unref()
}
