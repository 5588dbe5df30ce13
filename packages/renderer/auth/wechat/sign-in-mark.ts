import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { createRandomId } from '#renderer/foundation/platform/client-id'

const STORAGE_KEY = 'tessaloom.wechat-sign-in'
const MAX_AGE_MS = 10 * 60_000

/** Remembers that a WeChat sign-in began on this machine, and returns the state that its callback must carry. */
export function markWeChatSignIn(nowMs = Date.now()): string {
  const state = createRandomId()
  writeLocalPreference(STORAGE_KEY, JSON.stringify({ state, atMs: nowMs }))
  return state
}

/**
 * Whether a callback belongs to a sign-in that began here recently; true only once. Without this any link could sign
 * the user in to a stranger's account.
 */
export function takeWeChatSignInMark(state: string | undefined, nowMs = Date.now()): boolean {
  const stored = readLocalPreference(STORAGE_KEY)
  writeLocalPreference(STORAGE_KEY, null)
  if (stored === null || state === undefined) return false
  const mark = JSON.parse(stored) as { state: string; atMs: number }
  return mark.state === state && nowMs - mark.atMs <= MAX_AGE_MS
}
