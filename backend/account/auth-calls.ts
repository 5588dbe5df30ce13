import type { z } from 'zod'
import { generateCaptcha, getClientRegion, login, logout, sendLoginCode, verifyCaptcha } from '#shared/backend-api/auth'
import { API_CODE } from '#shared/backend-api/codes'
import type { CallRoutes } from '../http/call-routes'
import { ApiRefusal, HttpRefusal } from '../http/refusals'
import type { SocketHub } from '../socket/socket-hub'
import type { AccountStore } from './account-store'
import type { Captcha } from './captcha'
import { CODE_LENGTH, NEXT_CODE_MS, type SignInCodes } from './sign-in-codes'

/** Every account's sign-in code on an open server: no mail leaves this machine. */
const SIGN_IN_CODE = '0000'

export const IDENTITY_PROVIDERS: readonly string[] = ['google', 'apple', 'microsoft', 'wechat']

/** What tests may change about signing in, for all accounts. */
export interface SignInRules {
  needsCaptcha: boolean
  isMainland: boolean
}

interface AuthOptions {
  readonly store: AccountStore
  readonly sockets: SocketHub
  readonly captcha: Captcha
  readonly rules: SignInRules
  /** Null on an open server. */
  readonly codes: SignInCodes | null
}

export function addAuthCalls(routes: CallRoutes, { store, sockets, captcha, rules, codes }: AuthOptions): void {
  function checkCaptcha(token: string | undefined): void {
    if (rules.needsCaptcha && !captcha.accept(token)) throw new ApiRefusal(API_CODE.captchaRequired)
  }

  routes.answer(sendLoginCode, ({ params, query }) => {
    checkCaptcha(query.captchaToken)
    if (params.type !== 'email' && params.type !== 'phone') throw new HttpRefusal(404)
    if (codes !== null) {
      codes.issue(query.account.toLowerCase())
      return { success: true, codeLength: CODE_LENGTH, nextInterval: NEXT_CODE_MS / 1000, isInTerminal: true }
    }
    console.error(`The sign-in code for ${query.account} is ${SIGN_IN_CODE}`)
    return { success: true, codeLength: SIGN_IN_CODE.length, nextInterval: 60 }
  })

  routes.answer(login, ({ params, query, body, locale }) => {
    if ('email' in body || 'phone' in body) checkCaptcha(query.captchaToken)
    const { account, code, isByProvider } = readIdentity(params.type, body)
    if (codes !== null) codes.redeem(account, code)
    else if (!isByProvider && code !== SIGN_IN_CODE) throw new ApiRefusal(API_CODE.signInCodeWrong)
    // A new account's first notes are in the language of the page.
    store.open(account, locale)
    return store.signIn(account)
  })

  routes.answer(logout, ({ token }) => {
    store.signOut(token)
    sockets.closeUnauthorized()
    return true
  })

  routes.answer(getClientRegion, () => ({
    countryCode: rules.isMainland ? 'CN' : 'US',
    mainlandChina: rules.isMainland,
  }))

  if (codes !== null) return
  routes.answer(generateCaptcha, () => captcha.generate())
  routes.answer(verifyCaptcha, ({ body }) => {
    const captchaToken = captcha.verify(body.captchaKey, body.data.left)
    if (captchaToken === null) throw new ApiRefusal(API_CODE.captchaWrong, 'The piece does not fit there')
    return { captchaToken }
  })
}

/** All sign-ins through one identity provider share an account named after it. */
function readIdentity(type: string, body: z.output<(typeof login)['body']>) {
  const isByProvider = !('email' in body || 'phone' in body)
  const types = isByProvider ? IDENTITY_PROVIDERS : Object.keys(body)
  if (!types.includes(type)) throw new HttpRefusal(400, `The body is not that of a sign-in by ${type}`)
  const code = 'identityToken' in body ? body.identityToken : body.code
  if (isByProvider) return { account: type, code, isByProvider }
  return { account: ('email' in body ? body.email : body.phone).toLowerCase(), code, isByProvider }
}
