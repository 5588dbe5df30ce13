/*
 * Stores the access token and tells listeners when it or the active user changes. Reads go through
 * a cache and share one pending read, while token changes run one at a time in a queue. Each
 * change raises an epoch, by which slower reads and the move of a plain-text token notice that
 * they are outdated. A change touches storage first, then the cache, and then tells the listeners,
 * so a failed one leaves the cached token as it was. The client id and the active user live in a
 * separate record.
 */
import { readFile, rm, truncate } from 'node:fs/promises'
import path from 'node:path'
import type { SafeStorage } from 'electron'
import { replaceFile } from '#main/lib/json-file'
import type { MainLogger } from '#main/lib/logger'
import type { AuthClearKind } from '#shared/ipc/auth'
import { createKeyedQueue } from '#shared/state/keyed-queue'
import { createListeners } from '#shared/state/listeners'
import { createClientRecordStore } from './client-record'
import type { KeychainItem } from './keychain'
import { createKeychainToken } from './keychain-token'

/**
 * The one queue key for all token work, so that setting, clearing and moving a token wait for each
 * other.
 */
const TOKEN = 'token'

export interface AuthStoreOptions {
  /** The user-data folder. */
  readonly directory: string
  readonly log: MainLogger
  readonly safeStorage: Pick<SafeStorage, 'isEncryptionAvailable' | 'encryptString' | 'decryptString'>
  loadKeychain(): Promise<KeychainItem | null>
  /** Wraps each token change, so that users of the old token can stop first. */
  aroundTokenMutation?<Result>(change: () => Promise<Result>): Promise<Result>
}

type Listener = (value: string | null) => void
type TokenListener = (token: string | null, clearKind?: AuthClearKind) => void

export interface AuthStore {
  get(): Promise<string | null>
  set(token: string): Promise<void>
  clear(): Promise<void>
  /** Clears only when the stored token is the expected one, and says whether it was. */
  clearIfMatches(expectedToken: string, kind?: AuthClearKind): Promise<boolean>
  getClientId(): string | null
  setClientId(clientId: string): Promise<void>
  getActiveUserId(): string | null
  setActiveUser(userId: string | null): Promise<void>
  onTokenChange(listener: TokenListener): () => void
  onActiveUserChange(listener: Listener): () => void
}

/** Keeps the user's access token: in the keychain, else in a file that the system encrypts, else in memory alone. */
export function createAuthStore(options: AuthStoreOptions): AuthStore {
  const { directory, log, safeStorage, loadKeychain } = options
  const aroundTokenMutation = options.aroundTokenMutation ?? ((change) => change())
  const encryptedFile = path.join(directory, 'auth.bin')
  const legacyFile = path.join(directory, 'auth.json')
  const clientRecord = createClientRecordStore(path.join(directory, 'auth-client.json'), log)
  const tokenListeners = createListeners<Parameters<TokenListener>>()
  const activeUserListeners = createListeners<[userId: string | null]>()
  const queue = createKeyedQueue()

  // Undefined means not read yet; null means read, and there is no token.
  let cachedToken: string | null | undefined
  let pendingRead: Promise<string | null> | null = null
  // Goes up with each change. Work that remembers a lower number belongs to an earlier state.
  let cacheEpoch = 0

  const warn = (message: string, error: unknown) => log.warn('auth-store', message, { error: String(error) })

  const keychain = createKeychainToken({
    loadKeychain,
    staleMarkerFile: path.join(directory, 'auth-keychain-stale'),
    warn,
  })

  function isEncryptionAvailable(): boolean {
    try {
      return safeStorage.isEncryptionAvailable()
    } catch (error) {
      warn('Failed to check encryption availability', error)
      return false
    }
  }

  // A missing file is normal and gives null silently; other failures are logged and also count as
  // no file.
  async function readEncryptedBlob(): Promise<Buffer | null> {
    try {
      return await readFile(encryptedFile)
    } catch (error) {
      if (!isMissing(error)) warn('Failed to read encrypted token file', error)
      return null
    }
  }

  async function readEncryptedToken(): Promise<string | null> {
    const blob = await readEncryptedBlob()
    if (blob === null || blob.length === 0 || !isEncryptionAvailable()) return null
    try {
      return safeStorage.decryptString(blob) || null
    } catch (error) {
      warn('Failed to decrypt encrypted token', error)
      return null
    }
  }

  /** Older versions stored the token in plain text. */
  async function readLegacyToken(): Promise<string | null> {
    try {
      const record: unknown = JSON.parse(await readFile(legacyFile, 'utf8'))
      const token = typeof record === 'object' && record !== null && 'token' in record ? record.token : null
      return typeof token === 'string' && token !== '' ? token : null
    } catch (error) {
      if (!isMissing(error)) log.error('auth-store', 'Failed to read legacy token', { error: String(error) })
      return null
    }
  }

  /** Stores the token securely. Returns false when there is no secure storage. */
  async function storeSecurely(token: string): Promise<boolean> {
    // The keychain is tried first, and success makes the encrypted file obsolete. Otherwise the
    // file is written before the keychain is abandoned, so if writing fails this rejects with the
    // keychain entry not yet given up.
    if (await keychain.write(token)) {
      await removeEncryptedFile()
      return true
    }
    const isStored = isEncryptionAvailable()
    if (isStored) await replaceFile(encryptedFile, safeStorage.encryptString(token))
    // Also needed when nothing could be stored: the keychain may hold an older token, which the
    // next start would otherwise find.
    await keychain.abandon()
    return isStored
  }

  /** The file is read before the keychain, so an older token must not stay in it. An empty file counts as none. */
  function removeEncryptedFile(): Promise<void> {
    // Force ignores a missing file. If deleting fails the file is emptied instead, and only if
    // that fails too does this reject.
    return rm(encryptedFile, { force: true }).catch(() => truncate(encryptedFile))
  }

  async function readStoredToken(epoch: number): Promise<string | null> {
    // The file only exists when the keychain refused a newer token, so it comes first.
    const token = (await readEncryptedToken()) ?? (await keychain.read())
    if (token !== null) return token
    const legacyToken = await readLegacyToken()
    // Not awaited on purpose. clearIfMatches calls get from inside the queue, so waiting here for
    // a later turn in the same queue would never end.
    if (legacyToken !== null) void queue(TOKEN, () => moveLegacyToken(legacyToken, epoch))
    return legacyToken
  }

  async function moveLegacyToken(token: string, epoch: number): Promise<void> {
    // A change that came first has dealt with the file already.
    if (cacheEpoch !== epoch) return
    try {
      // The plain-text file goes only after the token is stored securely. Without secure storage
      // it stays, as it is the only copy.
      if (await storeSecurely(token)) await rm(legacyFile, { force: true })
    } catch (error) {
      warn('Failed to move the legacy token', error)
    }
  }

  // Answers from the cache, else joins a read under way, else starts one. Callers that ask
  // together therefore cause a single read.
  function get(): Promise<string | null> {
    if (cachedToken !== undefined) return Promise.resolve(cachedToken)
    if (pendingRead !== null) return pendingRead
    const epoch = cacheEpoch
    const read = readStoredToken(epoch)
      .then((token) => {
        // If a change came in between, the caller still gets what was read, but the cache keeps
        // the newer state.
        if (cacheEpoch === epoch) cachedToken = token
        return token
      })
      .finally(() => {
        // A change may have let go of this read and a newer one may have taken its place, which
        // must not be removed.
        if (pendingRead === read) pendingRead = null
      })
    pendingRead = read
    return read
  }

  /** A read that began before a change must not bring the old token back. */
  function forgetReads(): string | null | undefined {
    // Returns the cached token from before the change, or undefined when none was read yet. It
    // leaves the cache itself alone, so that a failed change keeps it.
    cacheEpoch += 1
    pendingRead = null
    return cachedToken
  }

  // Listeners hear only of a different token: "a" after "a" is silent. If nothing was read before,
  // previous is undefined and they are told in any case.
  async function replaceToken(token: string): Promise<void> {
    const previous = forgetReads()
    if (!(await storeSecurely(token))) {
      log.warn('auth-store', 'No secure storage: the token is kept in memory only')
      // An encrypted file from earlier would be read before anything else at the next start and
      // bring back an older token.
      await removeEncryptedFile()
    }
    await rm(legacyFile, { force: true })
    cachedToken = token
    if (previous !== token) tokenListeners.emit(token)
  }

  async function forgetActiveUser(): Promise<void> {
    const previous = clientRecord.read().activeUserId
    await clientRecord.update({ activeUserId: null })
    if (previous !== null) activeUserListeners.emit(null)
  }

  /** When a token stays stored this rejects and the user stays signed in, so that signing out can be tried again. */
  async function clearToken(kind?: AuthClearKind): Promise<void> {
    const previous = forgetReads()
    // All three places are tried even when one fails, so as little as possible stays stored. The
    // first failure is thrown afterwards.
    const results = await Promise.allSettled([keychain.clear(), removeEncryptedFile(), rm(legacyFile, { force: true })])
    const failure = results.find((result) => result.status === 'rejected')
    if (failure !== undefined) throw failure.reason
    // A read may have begun while the deletions ran and picked up the token, so the epoch goes up
    // once more before the cache is set.
    forgetReads()
    cachedToken = null
    await forgetActiveUser()
    if (previous !== null) tokenListeners.emit(null, kind)
  }

  return {
    get,
    set: (token) => queue(TOKEN, () => aroundTokenMutation(() => replaceToken(token))),
    clear: () => queue(TOKEN, () => aroundTokenMutation(clearToken)),
    clearIfMatches: (expectedToken, kind) =>
      queue(TOKEN, async () => {
        // Compared inside the queue, so no other change can come between the check and the
        // clearing. It calls clearToken directly, because the queued clear would wait for this
        // very task.
        if ((await get()) !== expectedToken) return false
        await aroundTokenMutation(() => clearToken(kind))
        return true
      }),
    getClientId: () => clientRecord.read().clientId,
    setClientId: (clientId) => clientRecord.update({ clientId }),
    getActiveUserId: () => clientRecord.read().activeUserId,
    async setActiveUser(userId) {
      // Spaces around the id are dropped, so " ann " is stored as "ann". Null signs the user out,
      // but an id of spaces alone is refused.
      const activeUserId = userId?.trim() ?? null
      if (activeUserId === '') throw new Error('Active user id must be a non-empty string or null.')
      const previous = clientRecord.read().activeUserId
      await clientRecord.update({ activeUserId })
      if (activeUserId !== previous) activeUserListeners.emit(activeUserId)
    },
    onTokenChange: tokenListeners.add,
    onActiveUserChange: activeUserListeners.add,
  }
}

/**
 * Node reports a missing file with the code ENOENT.
 */
function isMissing(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'ENOENT'
}
