/*
 * Starts a private message bus and a keyring daemon on it, both with one temporary folder as their
 * home. The bus comes first, because the address it prints goes into the environment of the daemon
 * and of each `dbus-send` call. Unlocking replaces the daemon, while the bus, its address and the
 * folder stay until disposal.
 */
import { type ChildProcess, execFile } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { promisify } from 'node:util'
import { vi } from 'vitest'
import { exitOf } from './application'
import { spawnTied } from './spawn-tied'

const run = promisify(execFile)

const LOCK = [
  '--session',
  '--print-reply',
  '--dest=org.freedesktop.secrets',
  '/org/freedesktop/secrets',
  'org.freedesktop.Secret.Service.Lock',
  'array:objpath:/org/freedesktop/secrets/collection/login',
]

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
  /** Nobody is there to enter the password, so a locked keychain refuses every request. */
  lock(): Promise<void>
  unlock(): Promise<void>
  dispose(): Promise<void>
}

async function stop(program: ChildProcess): Promise<void> {
  program.kill()
  await exitOf(program)
}

/** Opens a keychain of its own, unlocked, on a message bus of its own. */
export async function openKeychain(): Promise<Keychain> {
  const home = await mkdtemp(path.join(tmpdir(), 'tessaloom-keychain-'))
  const homeEnv = { ...process.env, HOME: home, XDG_RUNTIME_DIR: home, XDG_DATA_HOME: home, DISPLAY: '' }
  const bus = spawnTied('dbus-daemon', ['--session', '--nofork', '--print-address=1'], {
    env: homeEnv,
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  // The address is the first line that the bus writes to its standard output.
  const address = await new Promise<string>((resolve) => {
    createInterface({ input: bus.stdout }).once('line', resolve)
  })
  const env = { DBUS_SESSION_BUS_ADDRESS: address }
  const send = (message: string[]) => run('dbus-send', message, { env: { ...homeEnv, ...env } })

  async function startUnlocked(): Promise<ChildProcess> {
    const started = spawnTied('gnome-keyring-daemon', ['--foreground', '--unlock', '--components=secrets'], {
      env: { ...homeEnv, ...env },
      stdio: ['pipe', 'ignore', 'ignore'],
    })
    // The daemon reads the password up to the end of its input. It is the same at each start, so a
    // new daemon can open what an earlier one stored in this folder.
    started.stdin.end('test')
    // Spawning returns before the daemon has claimed its name. Until then `dbus-send` exits with
    // an error, which makes `waitFor` ask again.
    await vi.waitFor(() => send(ASK_FOR_SECRETS), { timeout: 10_000 })
    return started
  }

  let keyring = await startUnlocked()
  return {
    env,
    async lock() {
      await send(LOCK)
    },
    async unlock() {
      // The old daemon must be gone first, or its name on the bus could pass for the new one's.
      await stop(keyring)
      keyring = await startUnlocked()
    },
    async dispose() {
      await stop(keyring)
      await stop(bus)
      await rm(home, { recursive: true, force: true })
    },
  }
}
