import { randomInt } from 'node:crypto'
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { uptime } from 'node:os'
import path from 'node:path'
import { z } from 'zod'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { lockFile } from './lock-file'
import { isUnwritable, isWritable } from './store/database'

const addressSchema = z.object({
  /** Kept, since what the application stores belongs to the server's address. */
  port: z.int().positive().max(65_535),
  /** The first line that the running server printed, for a second start. Absent until it has. */
  announcement: z.string().optional(),
  /** Epoch milliseconds. Absent once the server has ended, after the application. */
  startedAt: z.number().optional(),
})

const FILE = 'server.json'
/** Always the same, so that a change needs no room on a full disk, and a power cut leaves the port. */
const FILE_LENGTH = 500
/** Systems give the ports above to outgoing connections. */
const PORTS = { from: 20_000, to: 32_768 }

export interface ClosedFolder {
  /** To be tried in this order. */
  readonly ports: readonly number[]
  /** Null before the first start. */
  readonly keptPort: number | null
  /**
   * The last server ended before the application could. Another program may then have had its port, and been given the
   * tokens that the application sends.
   */
  readonly mayHaveLeaked: boolean
  announce(announcement: string, port: number): void
  /** Lets nobody join this server any more. */
  leave(): void
  /** To be called when the application has ended. */
  release(): void
}

/** Whether a closed server keeps somebody's notes there. */
export function isClosedFolder(folder: string): boolean {
  return existsSync(path.join(folder, FILE))
}

/**
 * Opens the data folder of a closed server, which only its owner may read. Returns the announcement of the server that
 * already uses it, if there is one, and null while that one is starting or ending.
 */
export function openClosedFolder(folder: string): ClosedFolder | string | null {
  // This goes for all of its files, also when somebody copies one elsewhere.
  process.umask(0o077)
  mkdirSync(folder, { recursive: true })
  if (isWritable(folder)) chmodSync(folder, 0o700)
  const file = path.join(folder, FILE)
  const known = existsSync(file) ? parseJsonAs(addressSchema, readFileSync(file, 'utf8')) : null

  const unlock = lockFile(path.join(folder, 'lock'))
  if (unlock === null) return known?.announcement ?? null

  let keptPort = known?.port ?? null
  const startedAt = Date.now()
  const bootedAt = Date.now() - uptime() * 1000
  const write = (address: z.input<typeof addressSchema>) => {
    // Somebody may have deleted it meanwhile.
    mkdirSync(folder, { recursive: true })
    try {
      const flag = existsSync(file) ? 'r+' : 'w'
      writeFileSync(file, JSON.stringify(address).padEnd(FILE_LENGTH), { flag, flush: true })
    } catch (error) {
      // Notes on a full disk can still be read.
      if (!isUnwritable(error)) throw error
    }
  }
  // By now the last server's address may be that of another program, which must not be given a token.
  if (keptPort !== null) write({ port: keptPort, startedAt: known?.startedAt })
  const others = Array.from({ length: 20 }, () => randomInt(PORTS.from, PORTS.to))
  return {
    ports: keptPort === null ? others : [keptPort, ...others],
    keptPort,
    // If the machine has started since, the application ended with the server.
    mayHaveLeaked: (known?.startedAt ?? 0) > bootedAt,
    announce(announcement, port) {
      keptPort ??= port
      write({ port: keptPort, announcement, startedAt })
    },
    leave() {
      if (keptPort !== null) write({ port: keptPort, startedAt })
    },
    release() {
      if (keptPort !== null) write({ port: keptPort })
      unlock()
    },
  }
}
