import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

const INVALID_TOKEN = 'Invalid token: token must be a non-empty string'
const INVALID_CLIENT_ID = 'Invalid client id: must be a non-empty string'
/** Far more than any id has; both ids are stored in a small file. */
const MAX_ID_LENGTH = 256
const INVALID_USER_ID = 'Invalid active user id: must be a non-empty string or null'

/** Why a token is cleared: the user signed out, or the backend no longer accepts it. */
const AUTH_CLEAR_KINDS = ['logout', 'revoked'] as const

export type AuthClearKind = (typeof AUTH_CLEAR_KINDS)[number]

export const authRequests = {
  [platformChannels.auth.get]: request({ args: [], reply: z.string().nullable() }),
  [platformChannels.auth.set]: request({ args: [z.string(INVALID_TOKEN).min(1, INVALID_TOKEN)], reply: z.void() }),
  [platformChannels.auth.syncClientId]: request({
    args: [z.string(INVALID_CLIENT_ID).min(1, INVALID_CLIENT_ID).max(MAX_ID_LENGTH, INVALID_CLIENT_ID)],
    reply: z.void(),
  }),
  [platformChannels.auth.setActiveUser]: request({
    args: [z.string(INVALID_USER_ID).trim().min(1, INVALID_USER_ID).max(MAX_ID_LENGTH, INVALID_USER_ID).nullable()],
    reply: z.void(),
  }),
  [platformChannels.auth.clear]: request({
    args: [z.string().nullable(), z.enum(AUTH_CLEAR_KINDS, 'Invalid auth clear kind')],
    reply: z.void(),
  }),
  [platformChannels.oauthLoopback.begin]: request({
    args: [z.enum(['apple', 'microsoft', 'google'], { error: ({ input }) => `Invalid OAuth provider: ${input}` })],
    reply: z.object({ identityToken: z.string() }),
  }),
  [platformChannels.oauthLoopback.cancel]: request({ args: [], reply: z.void() }),
}
