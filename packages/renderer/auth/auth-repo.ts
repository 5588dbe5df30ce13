/*
 * Wraps the backend calls for one-time codes, sign-in, sign-out and region lookup. Both ways of
 * signing in use the same login call with a different type and body, and both pass their reply
 * through readToken, so a caller gets either a usable token or an error.
 */
import { callBackend } from '#renderer/foundation/http/call-backend'
import * as calls from '#shared/backend-api/auth'

const DOMAIN = 'auth'
const REGION_TIMEOUT_MS = 5000

/** The two ways to name an account that gets a one-time code. */
export type CodeAccountType = 'email' | 'phone'
export type CodeAccountParams = { readonly email: string } | { readonly phone: string }

export type IdentitySignIn =
  | { readonly type: 'google' | 'apple' | 'microsoft'; readonly identityToken: string }
  | { readonly type: 'wechat'; readonly code: string; readonly state?: string }

export interface SignInResult {
  readonly token: string
}

/** The calls of signing in and out. */
export const authRepo = {
  sendLoginCode: (type: CodeAccountType, account: string, captchaToken?: string) =>
    callBackend(calls.sendLoginCode, { params: { type }, query: { account, captchaToken }, domain: DOMAIN }),

  async login(
    type: CodeAccountType,
    body: CodeAccountParams & { readonly code: string },
    captchaToken?: string,
  ): Promise<SignInResult> {
    return readToken(
      await callBackend(calls.login, { params: { type }, query: { captchaToken }, body, domain: DOMAIN }),
    )
  },

  async oauthLogin(input: IdentitySignIn): Promise<SignInResult> {
    const { type, ...identity } = input
    // An empty or missing state is left out of the body, so { code: 'abc', state: '' } is sent as
    // { code: 'abc' }. This has to come before the check for empty values, which would otherwise
    // refuse it.
    const body = 'state' in identity && !identity.state ? { code: identity.code } : identity
    // An empty identity token or code fails here, before a request is made.
    if (Object.values(body).includes('')) throw new Error(`Nothing to sign in with ${type}`)
    return readToken(await callBackend(calls.login, { params: { type }, query: {}, body, domain: DOMAIN }))
  },

  async logout(token: string): Promise<void> {
    await callBackend(calls.logout, { token, domain: DOMAIN })
  },

  /** The client's region according to the backend. Slow or failed replies are not reported. */
  getClientRegion: () =>
    callBackend(calls.getClientRegion, { domain: DOMAIN, timeoutMs: REGION_TIMEOUT_MS, reportErrors: false }),
}

/**
 * Surrounding whitespace is cut off, and a reply of null, undefined or only blanks throws instead
 * of giving a session without a token.
 */
function readToken(data: string | null | undefined): SignInResult {
  const token = data?.trim() ?? ''
  if (token === '') throw new Error('Invalid token: missing or empty')
  return { token }
}
