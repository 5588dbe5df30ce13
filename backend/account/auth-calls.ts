import type { z } from 'zod'
import { generateCaptcha, getClientRegion, login, logout, sendLoginCode, verifyCaptcha } from '#shared/backend-api/auth'
import { API_CODE } from '#shared/backend-api/codes'
import type { CallRoutes } from '../http/call-routes'
import { ApiRefusal, HttpRefusal } from '../http/refusals'
import type { SocketHub } from '../socket/socket-hub'
import type { AccountStore } from './account-store'
import type { Captcha } from './captcha'

/** Every account's sign-in code: no mail leaves this machine. */
const SIGN_IN_CODE = '0000'

const IDENTITY_PROVIDERS = ['google', 'apple', 'microsoft', 'wechat']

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
}

export function addAuthCalls(routes: CallRoutes, { store, sockets, captcha, rules }: AuthOptions): void {
  function checkCaptcha(token: string | undefined): void {
    if (rules.needsCaptcha && !captcha.accept(token)) throw new ApiRefusal(API_CODE.captchaRequired)
  }

  routes.answer(sendLoginCode, ({ params, query }) => {
    checkCaptcha(query.captchaToken)
    if (params.type !== 'email' && params.type !== 'phone') throw new HttpRefusal(404)
    console.error(`The sign-in code for ${query.account} is ${SIGN_IN_CODE}`)
    return { success: true, codeLength: SIGN_IN_CODE.length, nextInterval: 60 }
  })

  routes.answer(login, ({ params, query, body }) => {
    if ('email' in body || 'phone' in body) checkCaptcha(query.captchaToken)
    return store.signIn(accountNameOf(params.type, body))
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

  routes.answer(generateCaptcha, () => captcha.generate())
  routes.answer(verifyCaptcha, ({ body }) => {
    const captchaToken = captcha.verify(body.captchaKey, body.data.left)
    if (captchaToken === null) throw new ApiRefusal(API_CODE.captchaWrong, 'The piece does not fit there')
    return { captchaToken }
  })
}

/** All sign-ins through one identity provider share an account named after it. */
function accountNameOf(type: string, body: z.output<(typeof login)['body']>): string {
  const isByCode = 'email' in body || 'phone' in body
  const types = isByCode ? Object.keys(body) : IDENTITY_PROVIDERS
  if (!types.includes(type)) throw new HttpRefusal(400, `The body is not that of a sign-in by ${type}`)
  if (!isByCode) return type
  if (body.code !== SIGN_IN_CODE) throw new ApiRefusal(API_CODE.signInCodeWrong)
  return ('email' in body ? body.email : body.phone).toLowerCase()
}
