import { execFile, spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { promisify } from 'node:util'
import { vi } from 'vitest'
import { exitOf } from './application'

const run = promisify(execFile)

/** Fails until the secret service is on the bus. */
const ASK_FOR_SECRETS = [
  '--session',
  '--print-reply',
  '--dest=org.freedesktop.DBus',
  '/org/freedesktop/DBus',
  'org.freedesktop.DBus.GetNameOwner',
  'string:org.freedesktop.secrets',
]

export interface Keychain {
  /** The environment that points a program to this keychain. */
  readonly env: NodeJS.ProcessEnv
  dispose(): Promise<void>
}

/** Opens a keychain of its own, unlocked, on a message bus of its own. */
export async function openKeychain(): Promise<Keychain> {
  const home = await mkdtemp(path.join(tmpdir(), 'tessaloom-keychain-'))
  const bus = spawn('dbus-daemon', ['--session', '--nofork', '--print-address=1'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  const address = await new Promise<string>((resolve) => {
    createInterface({ input: bus.stdout }).once('line', resolve)
  })
  const env = { DBUS_SESSION_BUS_ADDRESS: address }
  const keyring = spawn('gnome-keyring-daemon', ['--foreground', '--unlock', '--components=secrets'], {
    env: { ...process.env, ...env, HOME: home, XDG_RUNTIME_DIR: home, XDG_DATA_HOME: home },
    stdio: ['pipe', 'ignore', 'ignore'],
  })
  keyring.stdin.end('test')
  await vi.waitFor(() => run('dbus-send', ASK_FOR_SECRETS, { env: { ...process.env, ...env } }), { timeout: 10_000 })

  return {
    env,
    async dispose() {
      for (const program of [keyring, bus]) {
        program.kill()
        await exitOf(program)
      }
      await rm(home, { recursive: true, force: true })
    },
  }
}
