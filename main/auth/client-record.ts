import { existsSync } from 'node:fs'
import { readJsonFile, replaceFile } from '#main/lib/json-file'
import type { MainLogger } from '#main/lib/logger'

/** The non-secret part of a sign-in. */
export interface NonSecretAuthRecord {
  /** Distinguishes this installation from the user's others. */
  readonly clientId: string | null
  readonly activeUserId: string | null
}

export interface ClientRecordStore {
  read(): NonSecretAuthRecord
  /** Updates run in order, each on top of the previous one. What cannot be written holds until the end of this run. */
  update(change: Partial<NonSecretAuthRecord>): Promise<void>
}

const textOrNull = (value: unknown) => (typeof value === 'string' && value !== '' ? value : null)

export function createClientRecordStore(file: string, log: MainLogger): ClientRecordStore {
  let cached: NonSecretAuthRecord | undefined
  let lastUpdate: Promise<void> = Promise.resolve()

  function read(): NonSecretAuthRecord {
    if (cached !== undefined) return cached
    const record = readJsonFile(file)
    if (!('clientId' in record) && existsSync(file)) log.warn('auth-store', 'Failed to read non-secret auth record')
    cached = { clientId: textOrNull(record.clientId), activeUserId: textOrNull(record.activeUserId) }
    return cached
  }

  function update(change: Partial<NonSecretAuthRecord>): Promise<void> {
    lastUpdate = lastUpdate.then(async () => {
      cached = { ...read(), ...change }
      try {
        await replaceFile(file, JSON.stringify(cached, null, 2))
      } catch (error) {
        log.warn('auth-store', 'Failed to write non-secret auth record', { error: String(error) })
      }
    })
    return lastUpdate
  }

  return { read, update }
}
