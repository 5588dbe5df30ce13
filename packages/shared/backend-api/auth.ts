import { z } from 'zod'
import { defineCall } from './call'

export const sendLoginCode = defineCall({
  method: 'POST',
  path: '/auth/loginCode/{type}',
  isOpen: true,
  query: z.strictObject({ account: z.string().trim().min(1), captchaToken: z.string().optional() }),
  reply: z.object({
    success: z.boolean(),
    codeLength: z.number(),
    /** Seconds until another code may be asked for. */
    nextInterval: z.number(),
    /** The code was not sent: it appears in the terminal in which the server runs. */
    isInTerminal: z.boolean().optional(),
  }),
})

export const login = defineCall({
  method: 'POST',
  path: '/auth/login/{type}',
  isOpen: true,
  query: z.strictObject({ captchaToken: z.string().optional() }),
  body: z.union([
    z.strictObject({ email: z.string().trim().min(1), code: z.string() }),
    z.strictObject({ phone: z.string().trim().min(1), code: z.string() }),
    z.strictObject({ identityToken: z.string() }),
    z.strictObject({ code: z.string(), state: z.string().optional() }),
  ]),
  /** The access token, of letters, digits, "-", "_" and ".": it travels as a websocket subprotocol too. */
  reply: z.string().nullish(),
})

export const logout = defineCall({ method: 'POST', path: '/auth/logout', reply: z.boolean().nullish() })

export const getClientRegion = defineCall({
  method: 'GET',
  path: '/auth/region',
  isOpen: true,
  reply: z.object({ countryCode: z.string().nullish(), mainlandChina: z.boolean() }),
})

export const generateCaptcha = defineCall({
  method: 'POST',
  path: '/captcha/generate',
  isOpen: true,
  reply: z.object({
    captchaKey: z.string(),
    /** Pictures as data URIs: the backdrop with the gap, and the piece to slide into it. */
    bgImage: z.string(),
    sliderImage: z.string(),
    bgImageWidth: z.number(),
    bgImageHeight: z.number(),
    sliderImageWidth: z.number(),
    sliderImageHeight: z.number(),
  }),
})

export const verifyCaptcha = defineCall({
  method: 'POST',
  path: '/captcha/verify',
  isOpen: true,
  body: z.strictObject({
    captchaKey: z.string(),
    data: z.strictObject({
      bgImageWidth: z.number(),
      bgImageHeight: z.number(),
      templateImageWidth: z.number(),
      templateImageHeight: z.number(),
      startTime: z.number(),
      stopTime: z.number(),
      left: z.number(),
      top: z.literal(0),
      trackList: z.array(
        z.strictObject({
          x: z.number(),
          y: z.literal(0),
          /** Milliseconds since the start of the drag. */
          t: z.number(),
          type: z.enum(['down', 'move', 'up']),
        }),
      ),
    }),
  }),
  reply: z.object({ captchaToken: z.string().nullish() }).nullish(),
})
