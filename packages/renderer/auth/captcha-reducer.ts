/*
 * Defines the steps of a captcha as a pure state machine. The usual path is loading, ready,
 * verifying, success; a wrong answer leads through failed back to loading, or to exhausted. The
 * number of wrong answers is carried along in the states and events, since nothing else stores it.
 */
import type { CaptchaChallenge, CaptchaSubmission } from './captcha-repo'

export type CaptchaState =
  | { readonly kind: 'loading'; readonly attempts: number }
  | { readonly kind: 'ready'; readonly challenge: CaptchaChallenge; readonly attempts: number }
  | {
      /**
       * Keeps the challenge beside the submission, because the check sends both and the picture
       * stays visible meanwhile.
       */
      readonly kind: 'verifying'
      readonly challenge: CaptchaChallenge
      readonly attempts: number
      readonly submission: CaptchaSubmission
    }
  | { readonly kind: 'failed'; readonly challenge: CaptchaChallenge; readonly attempts: number }
  | { readonly kind: 'success'; readonly token: string }
  | { readonly kind: 'exhausted' }
  | { readonly kind: 'error'; readonly message: string }

export type CaptchaEvent =
  | { readonly type: 'loaded'; readonly challenge: CaptchaChallenge; readonly attempts: number }
  | { readonly type: 'submit'; readonly submission: CaptchaSubmission }
  | { readonly type: 'verified'; readonly token: string }
  | { readonly type: 'wrong'; readonly attempts: number }
  | { readonly type: 'retry'; readonly attempts: number }
  | { readonly type: 'exhaust' }
  | { readonly type: 'error'; readonly message: string }

export function captchaReducer(state: CaptchaState, event: CaptchaEvent): CaptchaState {
  switch (event.type) {
    case 'loaded':
      return { kind: 'ready', challenge: event.challenge, attempts: event.attempts }
    case 'submit':
      // Outside ready, the same state object is returned. React then sees no change, the view's
      // effect does not run again, and a second submit sends no second check.
      return state.kind === 'ready' ? { ...state, kind: 'verifying', submission: event.submission } : state
    case 'verified':
      return state.kind === 'verifying' ? { kind: 'success', token: event.token } : state
    case 'wrong':
      // The event brings only the new count; the picture comes from the state, so it remains on
      // screen with the notice.
      return state.kind === 'verifying'
        ? { kind: 'failed', challenge: state.challenge, attempts: event.attempts }
        : state
    case 'retry':
      // The event decides the count: a retry after a wrong answer passes it on, and one after an
      // error passes 0.
      return { kind: 'loading', attempts: event.attempts }
    case 'exhaust':
      return { kind: 'exhausted' }
    case 'error':
      return { kind: 'error', message: event.message }
  }
}
