import { type ChildProcess, execFile } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { promisify } from 'node:util'
import { exitOf } from './application'
import { retry } from './retry'
import { spawnTied } from './spawn-tied'

const run = promisify(execFile)

export interface VirtualMicrophone {
  /** With this environment a program finds the microphone, and no other sound server. */
  readonly env: NodeJS.ProcessEnv
  /** Plays a file into the microphone as soon as a program listens; resolves when it was heard to its end. */
  speak(wavFile: string): Promise<void>
  close(): Promise<void>
}

/** A private sound server whose output is looped back as its microphone. */
export async function openVirtualMicrophone(): Promise<VirtualMicrophone> {
  const folder = await mkdtemp(path.join(tmpdir(), 'microphone-'))
  const socket = path.join(folder, 'microphone.socket')
  const env = { ...process.env, HOME: folder, XDG_RUNTIME_DIR: folder, PULSE_SERVER: `unix:${socket}` }
  const modules = [
    `module-native-protocol-unix socket=${socket} auth-anonymous=1`,
    // Without rewinds the sound runs in small pieces, so that a recording starts at once.
    'module-null-sink sink_name=loudspeaker rate=16000 channels=1 norewinds=1',
    'module-remap-source master=loudspeaker.monitor source_name=microphone source_properties=device.description=Microphone',
  ]
  const server: ChildProcess = spawnTied(
    'pulseaudio',
    [
      '-n',
      '--exit-idle-time=-1',
      '--use-pid-file=no',
      '--daemonize=no',
      ...modules.flatMap((module) => ['-L', module]),
    ],
    { env, stdio: 'ignore' },
  )
  await retry(() => run('pactl', ['set-default-source', 'microphone'], { env }))

  async function expectListener(): Promise<void> {
    const { stdout } = await run('pactl', ['list', 'short', 'source-outputs'], { env })
    // The loopback itself also records from the output, but not over the native protocol.
    if (!stdout.includes('protocol-native')) throw new Error('Nobody listens to the microphone')
  }

  return {
    env,
    async speak(wavFile) {
      await retry(expectListener)
      await run('paplay', [wavFile], { env })
    },
    async close() {
      server.kill()
      await exitOf(server)
      await rm(folder, { recursive: true, force: true })
    },
  }
}
