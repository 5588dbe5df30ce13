import type { ChannelBindSession } from '#shared/backend-api/channels'

export type StartState = 'idle' | 'pending' | 'failed'

export type BindPhase =
  | { readonly type: 'idle' | 'starting' | 'confirmed' | 'expired' | 'failed' }
  | { readonly type: 'polling'; readonly session: ChannelBindSession }

/** How far connecting a channel has come. `status` is the backend's, or "unreachable" when it could not be read. */
export function deriveBindPhase(
  session: ChannelBindSession | undefined,
  status: string | undefined,
  now: number,
  start: StartState,
): BindPhase {
  if (session === undefined) return { type: ({ pending: 'starting', failed: 'failed', idle: 'idle' } as const)[start] }
  if (now > session.expiresAt) return { type: 'expired' }
  if (status === 'unreachable') return { type: 'failed' }
  if (status === 'failed' || status === 'confirmed' || status === 'expired') return { type: status }
  return { type: 'polling', session }
}
