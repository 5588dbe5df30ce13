import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { replaceFile } from '#main/lib/json-file'
import type { KeychainItem } from './keychain'

export interface KeychainTokenOptions {
  loadKeychain(): Promise<KeychainItem | null>
  /** Exists while the keychain may hold the token of an earlier session that could not be removed. */
  readonly staleMarkerFile: string
  warn(message: string, error: unknown): void
}

export interface KeychainToken {
  read(): Promise<string | null>
  /** Returns false when the token was not stored. */
  write(token: string): Promise<boolean>
  /** Makes sure that the keychain's token is never read again, because a newer one is kept elsewhere. */
  abandon(): Promise<void>
  /** Rejects when the session's token is still in the keychain. */
  clear(): Promise<void>
}

/** The access token in the system's keychain, which can be locked or missing at any time. */
export function createKeychainToken({ loadKeychain, staleMarkerFile, warn }: KeychainTokenOptions): KeychainToken {
  let holdsCurrentToken = false

  /** Returns false when the keychain refused or is missing. */
  async function store(failure: string, change: (keychain: KeychainItem) => Promise<void>): Promise<boolean> {
    const keychain = await loadKeychain()
    if (keychain === null) return false
    try {
      await change(keychain)
    } catch (error) {
      warn(failure, error)
      return false
    }
    await rm(staleMarkerFile, { force: true })
    return true
  }

  /** An empty password counts as no token. */
  function erase(): Promise<boolean> {
    return store('Failed to delete keychain token', (keychain) => keychain.delete().catch(() => keychain.write('')))
  }

  /** A keychain that is missing in this run may be back in the next one, with the token that it held. */
  async function abandon(): Promise<void> {
    holdsCurrentToken = false
    if (!(await erase())) await replaceFile(staleMarkerFile, '')
  }

  return {
    async read() {
      if (existsSync(staleMarkerFile)) return null
      try {
        const token = (await (await loadKeychain())?.read()) || null
        holdsCurrentToken = token !== null
        return token
      } catch (error) {
        warn('Failed to read keychain token', error)
        return null
      }
    },
    async write(token) {
      const isStored = await store('Failed to write keychain token', (keychain) => keychain.write(token))
      holdsCurrentToken ||= isStored
      return isStored
    },
    abandon,
    async clear() {
      if (!holdsCurrentToken) return abandon()
      if (!(await erase())) throw new Error('The token is still in the keychain')
      holdsCurrentToken = false
    },
  }
}
