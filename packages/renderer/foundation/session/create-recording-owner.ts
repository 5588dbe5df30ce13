import {
  deriveEnvironmentSegment,
  deriveOwnerBindingKey,
  type OwnerBindingKey,
} from '#shared/recording-domain/storage/meta-keys'
import {
  isStableUidOwner,
  parseOwnerBindingJson,
  type RecordingOwner,
} from '#shared/recording-domain/storage/vault-owner'
import type { ProbedVault } from '#shared/recording-domain/storage/vault-probe'
import { VaultError, type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { createExternalStore, type ExternalStore } from '../browser/external-store'
import type { Account } from './create-session'
import { sameRecordingOwner } from './same-recording-owner'

export interface RecordingOwnerOptions {
  readonly apiBaseUrl: string
  readonly account: Pick<ExternalStore<Account>, 'get' | 'subscribe'>
  /** Null in a page without a vault, where nothing is bound. */
  readonly vault: Pick<ProbedVault, 'readRootMeta' | 'writeRootMeta' | 'deleteRootMeta'> | null
  recordSessionAccount(token: string, uid: string): void
}

export interface LoginBinding {
  readonly token: string
  fetchProfile(): Promise<{ readonly uid: string }>
}

const CODES_WITHOUT_OWNER = ['not-found', 'corrupted', 'storage-unavailable']

/**
 * Knows whose recordings the signed-in user may see. The profile says so; the binding that is stored beside the
 * recordings says so while the backend cannot be reached.
 */
export function createRecordingOwner({ apiBaseUrl, account, vault, recordSessionAccount }: RecordingOwnerOptions) {
  const environment = deriveEnvironmentSegment(apiBaseUrl)
  const ownersByCredential = new Map<string, RecordingOwner>()
  const current = createExternalStore<RecordingOwner | null>(null, (a, b) => a === b || sameRecordingOwner(a, b))
  /** One write of the binding per sign-in. */
  let bind: {
    readonly epoch: number
    readonly account: string
    readonly result: Promise<VaultResult<boolean>>
  } | null = null
  let login: LoginBinding | null = null

  const keyOf = (token: string) => deriveOwnerBindingKey(apiBaseUrl, token)
  const isCurrentToken = (token: string) => token === account.get().token
  const cachedOwnerOf = (key: OwnerBindingKey | null) => (key && ownersByCredential.get(key.credHash)) ?? null

  function refresh(): void {
    const { token, accountId } = account.get()
    current.set(accountId === null ? cachedOwnerOf(keyOf(token)) : { account: accountId, environment })
  }

  /** An answer for a token that was replaced in the meantime is dropped. */
  async function resolveRecoveryOwner(token: string): Promise<RecordingOwner | null> {
    const key = keyOf(token)
    const cached = cachedOwnerOf(key)
    if (cached !== null || key === null || vault === null) return cached
    const stored = await vault.readRootMeta(key)
    if (!stored.ok && CODES_WITHOUT_OWNER.includes(stored.code)) return null
    if (!stored.ok) throw new VaultError(stored.code, `Failed to read Desktop recovery owner: ${stored.code}`)
    const owner = stored.value ? parseOwnerBindingJson(stored.value, environment) : null
    if (owner === null || !isCurrentToken(token)) return null
    ownersByCredential.set(key.credHash, owner)
    refresh()
    return owner
  }

  /** Stores the binding of the current token. The value is false when the owner is not the signed-in one. */
  function bindOfflineOwner(owner: RecordingOwner): Promise<VaultResult<boolean>> {
    const { token, epoch } = account.get()
    const key = keyOf(token)
    if (key === null || vault === null || !isStableUidOwner(owner) || !sameRecordingOwner(owner, current.get())) {
      return Promise.resolve(vaultOk(false))
    }
    ownersByCredential.set(key.credHash, owner)
    if (bind?.epoch === epoch && bind.account === owner.account) return bind.result
    const result = vault
      .writeRootMeta(key, JSON.stringify({ account: owner.account, environment }))
      .catch(() => vaultErr('io-failed'))
      .then((written) => {
        if (written.ok) return vaultOk(true)
        if (bind?.result === result) bind = null
        return written
      })
    bind = { epoch, account: owner.account, result }
    return result
  }

  async function bindFromProfile({ token, fetchProfile }: LoginBinding): Promise<void> {
    // The user signed out while a page was changing. The backend would refuse the request.
    if (!isCurrentToken(token)) return
    try {
      const uid = (await fetchProfile()).uid.trim()
      if (!isCurrentToken(token) || uid === '') return
      recordSessionAccount(token, uid)
      // If this fails, the first manifest write binds again and reports it.
      await bindOfflineOwner({ account: `uid-${uid}`, environment })
    } catch {
      // The request reported its own failure. Whoever needs the owner and finds none asks again.
      if (isCurrentToken(token) && current.get() === null) await resolveRecoveryOwner(token).catch(() => {})
    }
  }

  account.subscribe(refresh)
  refresh()

  return {
    getCurrentRecoveryOwner: current.get,
    subscribeRecoveryOwner: current.subscribe,
    getCachedRecoveryOwner: () => cachedOwnerOf(keyOf(account.get().token)),
    getCurrentCredentialHash: () => keyOf(account.get().token)?.credHash ?? null,
    getCurrentOwnerEnvironment: () => environment,
    resolveRecoveryOwner,
    resolveCurrentRecoveryOwner: () => resolveRecoveryOwner(account.get().token),
    bindOfflineOwner,

    /** Waits for the binding only while no owner is known. It never rejects. */
    async bindRecoveryOwnerAfterLogin(binding: LoginBinding): Promise<void> {
      login = binding
      const isKnown = current.get() !== null
      const task = bindFromProfile(binding)
      if (!isKnown) await task
    },

    async unbindRecoveryOwner(ofEnvironment: string, credHash: string): Promise<void> {
      if (ofEnvironment === environment) {
        ownersByCredential.delete(credHash)
        bind = null
        refresh()
      }
      // A binding that stays behind names a token that nobody holds.
      await vault?.deleteRootMeta({ kind: 'owner', environment: ofEnvironment, credHash }).catch(() => {})
    },

    /** False while somebody is signed in whose account is not known yet. */
    isRecoveryOwnerSettled: () => current.get() !== null || account.get().token === '',

    /** The stored binding comes first, so that recording never waits for a slow network. It never rejects. */
    async settleRecoveryOwner(): Promise<void> {
      const { token } = account.get()
      if (current.get() === null) await resolveRecoveryOwner(token).catch(() => {})
      if (current.get() === null && login?.token === token) await bindFromProfile(login)
    },

    readOwnerBindingSession() {
      const { token, accountId, epoch } = account.get()
      const key = keyOf(token)
      return { key, owner: cachedOwnerOf(key), accountId, epoch }
    },
  }
}
