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

function readMark(state: string | undefined): { readonly atMs: number } | null {
  const mark = JSON.parse(readLocalPreference(STORAGE_KEY) ?? 'null') as { state: string; atMs: number } | null
  return mark !== null && mark.state === state ? mark : null
}

/** The path to which WeChat leads back. */
export const WECHAT_RETURN_PATH = '/auth/wechatWebLoginRedirect'

/** False for a callback that a stranger made up. */
export const isWeChatCallbackOurs = (state: string | undefined) => readMark(state) !== null

/** Such a link must not take a user away from work, or disturb a sign-in that is under way. */
export function isForgedWeChatCallback({ pathname, searchParams }: URL): boolean {
  return pathname === WECHAT_RETURN_PATH && !isWeChatCallbackOurs(searchParams.get('state') ?? undefined)
}

/**
 * Whether a callback belongs to a sign-in that began here recently; true only once. Without this any link could sign
 * the user in to a stranger's account.
 */
export function takeWeChatSignInMark(state: string | undefined, nowMs = Date.now()): boolean {
  const mark = readMark(state)
  if (mark === null) return false
  writeLocalPreference(STORAGE_KEY, null)
  return nowMs - mark.atMs <= MAX_AGE_MS
}
