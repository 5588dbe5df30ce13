import type { MainLogger } from '#main/lib/logger'

/** One item of the system's keychain. */
export interface KeychainItem {
  read(): Promise<string | null>
  write(secret: string): Promise<void>
  delete(): Promise<void>
}

/** Finds the item once, on its first use; without a keychain there is none for the rest of the process. */
export function createKeychainLoader(options: {
  readonly service: string
  readonly account: string
  readonly log: MainLogger
}): () => Promise<KeychainItem | null> {
  let loading: Promise<KeychainItem | null> | undefined

  async function load(): Promise<KeychainItem | null> {
    try {
      const { AsyncEntry } = await import('@napi-rs/keyring')
      // Else the package takes the kernel's keyring on Linux, which forgets the token when the user logs out.
      const entry = new AsyncEntry(options.service, options.account, { linux: { store: 'secret-service' } })
      return {
        read: async () => (await entry.getPassword()) ?? null,
        write: (secret) => entry.setPassword(secret),
        delete: async () => {
          await entry.deletePassword()
        },
      }
    } catch (error) {
      options.log.info('auth-store', 'Keychain is not available', { error: String(error) })
      return null
    }
  }

  return () => {
    loading ??= load()
    return loading
  }
}
