/*
 * Bundles the ring worker and the ring simulator and runs them as separate processes.
 * `buildRingPrograms` must finish first, because the other two functions launch the files that it
 * writes to the folder. A test steers the simulator over a socket, while the worker is reached
 * through messages of its child process.
 */
import { fork, spawn } from 'node:child_process'
import { once } from 'node:events'
import { writeFile } from 'node:fs/promises'
import { connect } from 'node:net'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { rolldown } from 'rolldown'
import { onTestFinished } from 'vitest'
import type { RingWorkerHost } from './radio/worker-host'

/** The part of a utility process that the worker uses. */
const PARENT_PORT = `
const port = (process.parentPort = new (require('node:events'))())
port.postMessage = (message) => process.connected && process.send(message)
process.on('message', (data) => port.emit('message', { data }))
process.on('disconnect', () => port.emit('close'))`

export async function buildRingPrograms(folder: string): Promise<void> {
  // This path and the inputs below are relative to the working directory, so the tests have to run
  // from the root of the repository.
  const resolve = { alias: { '@tessaloom/ring-sdk': path.resolve('helpers/ring-sdk/index.ts') } }
  const programs = {
    worker: 'main/voice-input/ring/worker/ble-worker.ts',
    simulator: 'helpers/ring-sdk/simulator/main.ts',
  }
  for (const [name, input] of Object.entries(programs)) {
    const build = await rolldown({ input, platform: 'node', resolve })
    await build.write({ file: path.join(folder, `${name}.cjs`), format: 'cjs' })
    await build.close()
  }
  await writeFile(path.join(folder, 'parent-port.cjs'), PARENT_PORT)
}

/** Starts the simulator for one test. The returned function runs a command and returns its output. */
export async function startSimulator(folder: string, socketPath: string) {
  const args = ['--require', './scripts/exit-with-parent.cjs', path.join(folder, 'simulator.cjs'), socketPath]
  const simulator = spawn(process.execPath, args, { stdio: ['ignore', 'pipe', 'inherit', 'ipc'] })
  onTestFinished(() => void simulator.kill())
  // The simulator's first output is taken as the sign that it accepts commands.
  await new Promise((resolve) => simulator.stdout?.once('data', resolve))

  return async function command(line: string): Promise<string> {
    // `end` sends the line and closes only the sending side, so the answer can still be read until
    // the simulator closes its own.
    const socket = connect(socketPath).end(`${line}\n`)
    const lines: string[] = []
    await once(
      createInterface({ input: socket }).on('line', (output) => lines.push(output)),
      'close',
    )
    // The last line is the verdict and the lines before it are the output. `{…}` followed by `ok`
    // returns `{…}`; another last line becomes the error's text.
    if (lines.at(-1) !== 'ok') throw new Error(`${line}: ${lines.at(-1)}`)
    return lines.slice(0, -1).join('\n')
  }
}

/** Runs the real worker in a child process. */
export function createChildWorkerHost(folder: string, env: NodeJS.ProcessEnv) {
  const children: ReturnType<typeof fork>[] = []
  const host: RingWorkerHost = {
    startWorker({ onMessage, onExit }) {
      // The preloaded script creates `process.parentPort` before the worker's code runs. Advanced
      // serialization keeps byte arrays intact, which JSON would not. `env` replaces the parent's
      // environment, so the worker sees just these variables.
      const child = fork(path.join(folder, 'worker.cjs'), {
        execArgv: ['--require', path.join(folder, 'parent-port.cjs')],
        serialization: 'advanced',
        env: { TESSALOOM_PLATFORM: 'mac', TESSALOOM_RING_FLASH_FOLDER: folder, ...env },
      })
      children.push(child)
      // A child that dies by a signal has no exit code, so a SIGKILL is passed on as 1.
      child.on('message', onMessage).on('exit', (code) => onExit(code ?? 1))
      // A request to a worker that has just died is failed by its exit.
      return { post: (request) => child.send(request, () => {}), kill: () => child.kill('SIGKILL') }
    },
    getHidScreenPixels: () => ({ hidWidth: 800, hidHeight: 600 }),
    onWorkerLog() {},
  }
  return { host, children }
}
