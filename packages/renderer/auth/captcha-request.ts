import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import { API_CODE } from '#shared/backend-api/codes'

export interface CaptchaRequest {
  readonly solve: (captchaToken: string) => void
  /** The user closed the dialog: callers treat it as an abort and show nothing. */
  readonly cancel: () => void
}

/** This page's pending captcha request; `CaptchaDialogHost` shows it. */
export const pendingCaptcha = createExternalStore<CaptchaRequest | null>(null)

let answer: Promise<string> | null = null

/** Runs a call, and once more with a captcha token if the backend asks for one. */
export async function withCaptcha<T>(call: (captchaToken?: string) => Promise<T>): Promise<T> {
  try {
    return await call()
  } catch (error) {
    if (getBusinessCode(error) !== API_CODE.captchaRequired) throw error
  }
  answer ??= askForCaptcha().finally(() => {
    answer = null
    pendingCaptcha.set(null)
  })
  return call(await answer)
}

function askForCaptcha(): Promise<string> {
  return new Promise((solve, reject) => {
    pendingCaptcha.set({ solve, cancel: () => reject(new DOMException('The captcha was closed', 'AbortError')) })
  })
}
