import { abortable } from '#shared/async/abortable'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import type { RingClock } from '../ports'

/** A ring answers within a second or two; the first request also has to wait for the worker's start. */
export const RING_REQUEST_TIMEOUT_MS = 10_000

export interface TimeLimit {
  readonly clock: RingClock
  readonly limitMs: number
  /** Ends the wait early, with its reason. */
  readonly signal?: AbortSignal
}

/** Rejects with `ERR_RING_TIMEOUT` when the request is not answered in time. The request itself goes on. */
export function withTimeLimit<Value>(request: Promise<Value>, { clock, limitMs, signal }: TimeLimit): Promise<Value> {
  const timeout = new AbortController()
  const expire = () => timeout.abort(new RingSdkError('ERR_RING_TIMEOUT', 'Timed out waiting for the ring.'))
  const timer = clock.setTimeout(expire, limitMs)
  return abortable(signal ? abortable(request, signal) : request, timeout.signal).finally(() => timer.cancel())
}
