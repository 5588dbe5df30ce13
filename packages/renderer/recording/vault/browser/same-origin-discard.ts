/*
 * Lets one tab ask the others of its origin, over a broadcast channel, to discard a recording. The
 * asking side posts a request under a fresh id and waits for a result with that id or for the
 * timeout. The serving side runs its handler on each valid request and posts the outcome unless it
 * is "ignored". Requests and results share the channel, so both sides parse every message and skip
 * what doesn't fit.
 */
import { z } from 'zod'
import { type RecordingOwner, recordingOwnerSchema } from '#shared/recording-domain/storage/vault-owner'
import type { Off } from '#shared/state/disposables'

const CHANNEL = 'tessaloom:recording:discard:v1'
const DEFAULT_DISCARD_TIMEOUT_MS = 10_000

const discardRequestSchema = z.object({
  type: z.literal('discard-request'),
  requestId: z.uuid(),
  recordingId: z.string(),
  owner: recordingOwnerSchema,
  rescueId: z.string().nullable(),
})
const discardResultSchema = z.object({ type: z.literal('discard-result'), requestId: z.uuid(), ok: z.boolean() })

export interface SameOriginDiscard {
  readonly recordingId: string
  readonly owner: RecordingOwner
  readonly rescueId: string | null
}

/** "ignored" sends no answer, since another tab may hold the recording. */
export type DiscardAnswer = 'completed' | 'failed' | 'ignored'

/** Asks the tab that holds a recording to discard it. False when it failed to, or when no tab answers in time. */
export function requestSameOriginDiscard(
  discard: SameOriginDiscard,
  timeoutMs = DEFAULT_DISCARD_TIMEOUT_MS,
): Promise<boolean> {
  if (globalThis.BroadcastChannel === undefined) return Promise.resolve(false)
  const channel = new BroadcastChannel(CHANNEL)
  const requestId = crypto.randomUUID()
  return new Promise<boolean>((resolve) => {
    const timer = setTimeout(() => settle(false), timeoutMs)
    // The first call decides. The promise keeps its first value, and closing the channel stops
    // further answers.
    function settle(ok: boolean): void {
      clearTimeout(timer)
      channel.close()
      resolve(ok)
    }
    channel.onmessage = ({ data }: MessageEvent<unknown>) => {
      const result = discardResultSchema.safeParse(data).data
      if (result?.requestId === requestId) settle(result.ok)
    }
    try {
      channel.postMessage({ type: 'discard-request', requestId, ...discard })
    } catch {
      settle(false)
    }
  })
}

export function serveSameOriginDiscardRequests(handler: (discard: SameOriginDiscard) => Promise<DiscardAnswer>): Off {
  const channel = new BroadcastChannel(CHANNEL)
  let isServing = true
  channel.onmessage = async ({ data }: MessageEvent<unknown>) => {
    const request = discardRequestSchema.safeParse(data).data
    if (request === undefined) return
    const { recordingId, owner, rescueId, requestId } = request
    // A handler that rejects still produces an answer, so the asking tab learns of the failure
    // without waiting for its timeout.
    const answer = await handler({ recordingId, owner, rescueId }).catch(() => 'failed')
    // The handler may finish after serving has stopped. Posting on the closed channel would throw.
    if (isServing && answer !== 'ignored') {
      channel.postMessage({ type: 'discard-result', requestId, ok: answer === 'completed' })
    }
  }
  return () => {
    isServing = false
    channel.close()
  }
}
