import { POLISH_STATUS, type SentencePolishSignal } from '#shared/backend-api/dictation-messages'
import type { Off } from '#shared/state/disposables'

const PUSH_SIGNAL_TTL_MS = 5 * 60 * 1000
const MAX_BUFFERED_PUSH_SIGNALS = 128
const MAX_SESSION_ID_LENGTH = 128

export interface PolishPush {
  /** On the monotonic clock; the first push of a session that nobody waited for yet. */
  readonly arrivedAtMs: number
  readonly status?: SentencePolishSignal['status']
  readonly polishedText?: string
}

/** Delivers the backend's polish pushes to their waiters, or keeps them until there is one. */
export interface PolishSignals {
  /** Returns false for an invalid session id. Any state other than the two known ones means "poll again". */
  notifySentencePolishStatus(sessionId: unknown, payload: { status?: unknown; polishedText?: unknown }): boolean
  /** A push that came earlier is delivered at once. */
  subscribe(sessionId: string, receive: (push: PolishPush) => void): Off
}

export function normalizeSentencePolishSessionId(value: unknown): string | null {
  const id = typeof value === 'string' ? value.trim() : ''
  return id !== '' && id.length <= MAX_SESSION_ID_LENGTH ? id : null
}

function readPush(payload: { status?: unknown; polishedText?: unknown }): PolishPush {
  const { status, polishedText } = payload
  const isDecisive = status === POLISH_STATUS.complete || status === POLISH_STATUS.failed
  return {
    arrivedAtMs: performance.now(),
    ...(isDecisive && { status }),
    ...(typeof polishedText === 'string' && { polishedText }),
  }
}

export function createPolishSignals(now: () => number = Date.now): PolishSignals {
  const receivers = new Map<string, Set<(push: PolishPush) => void>>()
  /** Least recently updated first. */
  const unclaimed = new Map<string, { push: PolishPush; receivedAtMs: number }>()

  function prune(): void {
    for (const [id, { receivedAtMs }] of unclaimed) {
      const isExpired = now() - receivedAtMs > PUSH_SIGNAL_TTL_MS
      if (isExpired || unclaimed.size > MAX_BUFFERED_PUSH_SIGNALS) unclaimed.delete(id)
    }
  }

  function keep(id: string, push: PolishPush): void {
    // The first decisive push wins.
    const merged = { ...push, ...unclaimed.get(id)?.push }
    unclaimed.delete(id)
    unclaimed.set(id, { push: merged, receivedAtMs: now() })
    prune()
  }

  return {
    notifySentencePolishStatus(sessionId, payload) {
      const id = normalizeSentencePolishSessionId(sessionId)
      if (id === null) return false
      const push = readPush(payload)
      const waiting = receivers.get(id)
      if (waiting) for (const receive of [...waiting]) receive(push)
      else keep(id, push)
      return true
    },
    subscribe(id, receive) {
      const waiting = receivers.get(id) ?? new Set()
      receivers.set(id, waiting.add(receive))
      prune()
      const earlier = unclaimed.get(id)?.push
      unclaimed.delete(id)
      if (earlier) receive(earlier)
      return () => {
        waiting.delete(receive)
        if (waiting.size === 0) receivers.delete(id)
      }
    },
  }
}
