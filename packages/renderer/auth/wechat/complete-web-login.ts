import { LANDING_ROUTE } from '#renderer/foundation/routing/internal-route'
import type { authRepo } from '../auth-repo'
import { takeWeChatSignInMark } from './sign-in-mark'

export interface WeChatCallback {
  readonly code: string
  readonly state?: string
}

export type WeChatLoginOutcome =
  | { readonly kind: 'success'; readonly redirectTo: string }
  | { readonly kind: 'failed'; readonly error: unknown }
  | { readonly kind: 'invalid_callback' }

interface WeChatLoginServices {
  readonly oauthLogin: typeof authRepo.oauthLogin
  readonly persistAuthToken: (token: string) => Promise<void>
}

export async function completeWeChatWebLogin(
  { code, state }: WeChatCallback,
  { oauthLogin, persistAuthToken }: WeChatLoginServices,
): Promise<WeChatLoginOutcome> {
  try {
    if (!takeWeChatSignInMark(state) || code === '') return { kind: 'invalid_callback' }
    const { token } = await oauthLogin({ type: 'wechat', code, state })
    await persistAuthToken(token)
    return { kind: 'success', redirectTo: LANDING_ROUTE }
  } catch (error) {
    return { kind: 'failed', error }
  }
}
