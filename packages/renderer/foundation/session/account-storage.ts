import { accessTokenDigest } from '#shared/account/access-token-digest'
import { readLocalPreference, writeLocalPreference } from '../browser/local-preference'
import { currentAccessToken, readSessionAccount } from './session'

/** "<token digest> <account id>" of the last sign-in, so that a restart finds its keys before the profile arrives. */
const LAST_ACCOUNT_KEY = 'tessaloom.last-account'

/** Work that began under an earlier token of this page still finds that token's account. */
const accountsByDigest = new Map<string, string>()

function readLastAccount(): { digest?: string | undefined; accountId?: string | undefined } {
  const [digest, accountId] = readLocalPreference(LAST_ACCOUNT_KEY)?.split(' ') ?? []
  return { digest, accountId }
}

/** Who was signed in last on this machine, or is now. */
export const lastAccountId = () => readLastAccount().accountId

function findAccountId(token: string, digest: string): string | undefined {
  const session = readSessionAccount()
  if (token === session.token && session.accountId !== null && accountsByDigest.get(digest) !== session.accountId) {
    accountsByDigest.set(digest, session.accountId)
    writeLocalPreference(LAST_ACCOUNT_KEY, `${digest} ${session.accountId}`)
  }
  const known = accountsByDigest.get(digest)
  if (known !== undefined) return known
  const last = readLastAccount()
  return last.digest === digest ? last.accountId : undefined
}

/** The prefix followed by the account id, or by the token's digest while the account is unknown. */
export function accountStorageKey(prefix: string, token: string = currentAccessToken()): string {
  const digest = accessTokenDigest(token)
  return prefix + (findAccountId(token, digest) ?? digest)
}

/** The account's stored text. Text stored before the account was known moves to the account's key. */
export function readAccountScopedStorage(
  prefix: string,
  legacyKey: string | null = null,
  token: string = currentAccessToken(),
): string | null {
  const key = accountStorageKey(prefix, token)
  const stored = readLocalPreference(key)
  if (stored !== null) return stored

  const digest = accessTokenDigest(token)
  const tokenKeys = token === '' ? [] : [prefix + digest, `${prefix}token-${digest}`]
  for (const olderKey of legacyKey === null ? tokenKeys : [...tokenKeys, legacyKey]) {
    const text = olderKey === key ? null : readLocalPreference(olderKey)
    if (text === null) continue
    // The only copy stays where it is when the new one cannot be written.
    if (writeLocalPreference(key, text)) writeLocalPreference(olderKey, null)
    return text
  }
  return null
}

/** Stores the text for the account, or removes it. Returns whether that succeeded. */
export function writeAccountScopedStorage(
  prefix: string,
  text: string | null,
  token: string = currentAccessToken(),
): boolean {
  const key = accountStorageKey(prefix, token)
  if (!writeLocalPreference(key, text)) return false
  // An outdated copy under the token's key would come back once the account's key is removed.
  const tokenKey = prefix + accessTokenDigest(token)
  if (tokenKey !== key) writeLocalPreference(tokenKey, null)
  return true
}
