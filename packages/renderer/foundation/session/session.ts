import { useStore } from '../browser/use-store'
import { getPlatform } from '../platform/platform'
import { createSession } from './create-session'

const session = createSession(getPlatform().auth)

export const {
  currentAccessToken,
  getAccessToken,
  prewarmAccessToken,
  persistAuthToken,
  signOutSession,
  handleSessionExpired,
  followOtherWindow,
  recordSessionAccount,
  subscribeAuthChange,
} = session

/** The token, its account once known, and the epoch that every change of the token raises. */
export const readSessionAccount = session.account.get

/** Notifies when the token or the account id changes, including the first read. */
export const subscribeAccount = session.account.subscribe

/** An empty string when nobody is signed in. */
export function useAccessToken(): string {
  return useStore(session.account).token
}

/** `uid-` and the user's id, once the profile has been read. */
export function useAccountId(): string | null {
  return useStore(session.account).accountId
}
