/*
 * Keeps the remembered rings of all users in one JSON file and hands out the part that belongs to
 * one user. An operation waits its turn in a queue, reads the file afresh and picks the user's
 * bucket; an update then writes the whole file back. Between operations only the digests of damage
 * already reported are held in memory. A missing file counts as empty, an unreadable one stops the
 * operation, and one that cannot be parsed is moved aside before the next write.
 */
import { createHash } from 'node:crypto'
import { mkdir, readFile, rename } from 'node:fs/promises'
import path from 'node:path'
import { replaceFile } from '#main/lib/json-file'
import { createSerialQueue } from '#shared/async/serial-queue'
import { readField } from '../cause-chain'
import type { RingReporter } from '../telemetry/ring-reporter'
import {
  EMPTY_USER_STATE,
  normalizeStoredUserState,
  type RememberedRingEntry,
  removeRememberedRingFromState,
  type StoredRingUserState,
  upsertRememberedRingInPlace,
} from './remembered-rings'
import { parseStoreDocument, type StoreDocument, serializeStoreDocument } from './store-document'

const RING_DEVICE_STORE_FILE_NAME = 'voice-input-ring-device.json'

type Updater = (state: StoredRingUserState) => StoredRingUserState

/**
 * The rings that each user has paired on this machine. Operations run one at a time and reject when the file cannot be
 * read. A failed write is reported, and only `forgetRing` rejects for it.
 */
export interface RingDeviceStore {
  loadUser(userId: string | null): Promise<StoredRingUserState>
  updateUser(userId: string, update: Updater): Promise<StoredRingUserState>
  rememberRing(userId: string, entry: RememberedRingEntry): Promise<StoredRingUserState>
  forgetRing(userId: string, ringId: string): Promise<StoredRingUserState>
}

export interface RingDeviceStoreOptions {
  readonly userDataDir: string
  readonly reporter: RingReporter
}

interface LoadedDocument extends StoreDocument {
  /** Set when the file is damaged, or was written by a newer version. */
  readonly damageDigest?: string
}

export function createRingDeviceStore({ userDataDir, reporter }: RingDeviceStoreOptions): RingDeviceStore {
  const filePath = path.join(userDataDir, RING_DEVICE_STORE_FILE_NAME)
  // Each write replaces the whole file, so overlapping cycles of read, change and write would lose
  // one of the changes.
  const enqueue = createSerialQueue()
  const reportedDigests = new Set<string>()

  function report(key: string, stage: 'store_read' | 'store_write', cause: unknown): void {
    reporter.reportFault({ kind: 'store_corruption', key, cause, context: { stage } })
  }

  async function read(): Promise<LoadedDocument> {
    const text = await readFile(filePath, 'utf8').catch((error: unknown) => {
      // Before the first write there is no file. Any other error has to stop the operation, since
      // going on with an empty document would overwrite rings that are still there.
      if (readField(error, 'code') === 'ENOENT') return null
      report('store_read_failed', 'store_read', error)
      throw error
    })
    if (text === null) return { users: new Map() }
    const parsed = parseStoreDocument(text)
    if (typeof parsed !== 'string') return parsed

    // The digest stands for the exact text: the same damage is reported once per store, other
    // damage again. It also names the file that is set aside.
    const damageDigest = createHash('sha256').update(text).digest('hex').slice(0, 12)
    if (!reportedDigests.has(damageDigest)) {
      report(parsed, 'store_read', new Error(`Ring device store corruption (${parsed}, len=${text.length})`))
    }
    reportedDigests.add(damageDigest)
    return { users: new Map(), damageDigest }
  }

  /** Returns whether the state is on disk. */
  async function write({ users, damageDigest }: LoadedDocument, userId: string, state: StoredRingUserState) {
    try {
      // It may hold the rings of other users.
      if (damageDigest !== undefined) await rename(filePath, `${filePath}.${damageDigest}.damaged`)
      await mkdir(userDataDir, { recursive: true })
      await replaceFile(filePath, serializeStoreDocument(users.set(userId, state)))
      return true
    } catch (error) {
      report('store_atomic_write_failed', 'store_write', error)
      return false
    }
  }

  // A user's own bucket wins over ownerless rings. The written layout has no ownerless part, so
  // the first successful write ends the adoption.
  const bucketOf = ({ users, ownerless }: StoreDocument, userId: string) =>
    users.get(userId) ?? ownerless ?? EMPTY_USER_STATE

  function updateUser(userId: string, update: Updater, { mustBeWritten = false } = {}): Promise<StoredRingUserState> {
    return enqueue(async () => {
      // A blank id belongs to nobody: the update is not run, and even `forgetRing` resolves.
      if (userId.trim() === '') return EMPTY_USER_STATE
      const document = await read()
      // An update may leave a duplicate, or a primary id whose ring is gone. Both are put right
      // before the state is written and returned.
      const state = normalizeStoredUserState(update(bucketOf(document, userId)))
      const isWritten = await write(document, userId, state)
      // Without `mustBeWritten` the caller gets the new state although it is not on disk, and the
      // next operation will not see it.
      if (!isWritten && mustBeWritten) throw new Error('The ring device store could not be written.')
      return state
    })
  }

  return {
    loadUser: (userId) =>
      enqueue(async () => {
        if (!userId?.trim()) return EMPTY_USER_STATE
        const document = await read()
        const state = bucketOf(document, userId)
        // This fixes the owner of ownerless rings before another user asks. If the write fails,
        // the load still succeeds and the next one tries again.
        if (document.needsMigration) await write(document, userId, state)
        return state
      }),
    updateUser,
    rememberRing: (userId, entry) => updateUser(userId, (state) => upsertRememberedRingInPlace(state, entry)),
    // A ring that stayed in the file would be restored, and bound again, at the next start.
    forgetRing: (userId, ringId) =>
      updateUser(userId, (state) => removeRememberedRingFromState(state, ringId), { mustBeWritten: true }),
  }
}
