import { callBackend } from '#renderer/foundation/http/call-backend'
import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import * as calls from '#shared/backend-api/auth'
import type { CallBody } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'

const DOMAIN = 'captcha'

interface Size {
  readonly w: number
  readonly h: number
}

/** A picture with a gap, and the piece that fits it. */
export interface CaptchaChallenge {
  readonly captchaKey: string
  readonly bgImage: string
  readonly sliderImage: string
  readonly bgSize: Size
  readonly sliderSize: Size
}

export type CaptchaTrackPoint = CallBody<typeof calls.verifyCaptcha>['data']['trackList'][number]

/** What one drag of the piece comes to; times are wall-clock milliseconds. */
export interface CaptchaSubmission {
  readonly left: number
  readonly startTime: number
  readonly stopTime: number
  readonly trackList: CaptchaTrackPoint[]
}

export class CaptchaWrongAnswerError extends Error {
  override readonly name = 'CaptchaWrongAnswerError'
}

export async function generateCaptcha(): Promise<CaptchaChallenge> {
  const data = await callBackend(calls.generateCaptcha, { domain: DOMAIN })
  return {
    captchaKey: data.captchaKey,
    bgImage: data.bgImage,
    sliderImage: data.sliderImage,
    bgSize: { w: data.bgImageWidth, h: data.bgImageHeight },
    sliderSize: { w: data.sliderImageWidth, h: data.sliderImageHeight },
  }
}

/** Resolves to the token that the next request is sent with. */
export async function verifyCaptcha(challenge: CaptchaChallenge, submission: CaptchaSubmission): Promise<string> {
  const { captchaKey, bgSize, sliderSize } = challenge
  const data = {
    bgImageWidth: bgSize.w,
    bgImageHeight: bgSize.h,
    templateImageWidth: sliderSize.w,
    templateImageHeight: sliderSize.h,
    top: 0 as const,
    ...submission,
  }
  try {
    const reply = await callBackend(calls.verifyCaptcha, { body: { captchaKey, data }, domain: DOMAIN })
    // A reply with any other code has been rejected as a business error.
    if (!reply?.captchaToken) throw new Error('Verify captcha unexpected response: code 0')
    return reply.captchaToken
  } catch (error) {
    if (!(error instanceof ApiBusinessError) || error.code !== API_CODE.captchaWrong) throw error
    addRendererBreadcrumb('auth', 'captcha verify failed', { code: error.code })
    throw new CaptchaWrongAnswerError(error.desc)
  }
}
