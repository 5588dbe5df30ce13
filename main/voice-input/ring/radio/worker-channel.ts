import { createDeferred, type Deferred } from '#shared/async/deferred'
import type { RingClock, RingTimerHandle } from '../ports'
import {
  deserializeWorkerError,
  isRingBleWorkerMessage,
  type RingOtaProgress,
  type RingWorkerMessage,
  type RingWorkerRequest,
  type RingWorkerResult,
} from '../worker/ble-protocol'
import { createWorkerTerminatedError, RingWorkerUnexpectedExitError } from './worker-errors'
import type { RingWorkerHost } from './worker-host'

/** How often a worker that keeps requests waiting is asked whether it still runs. */
const PING_INTERVAL_MS = 10_000
/** After a sleep, one ping may count as unanswered although its reply has only not been read yet. */
const MAX_UNANSWERED_PINGS = 2

type WithoutEnvelope<Request> = Request extends unknown ? Omit<Request, 'type' | 'id'> : never

export type WorkerCall = WithoutEnvelope<RingWorkerRequest>
/** A message that answers no request. */
export type WorkerNotice = Extract<RingWorkerMessage, { type: 'discover' | 'scanError' | 'log' | 'event' }>

export interface WorkerChannelOptions {
  readonly host: RingWorkerHost
  readonly clock: RingClock
  readonly generation: number
  takeRequestId(): number
  onNotice(notice: WorkerNotice): void
  /** Whether a worker that hangs may be killed now. */
  canKill(): boolean
  /** Called once. The open requests have been rejected, but their callers have not continued yet. */
  onEnd(error: Error): void
}

/** One run of the worker, from its start to its exit. */
export interface WorkerChannel {
  /** Calls are posted in this order, once the worker is ready. */
  call(call: WorkerCall, onProgress?: (progress: RingOtaProgress) => void): Promise<RingWorkerResult>
  terminate(): void
}

interface PendingRequest {
  readonly reply: Deferred<RingWorkerResult>
  onProgress?(progress: RingOtaProgress): void
}

export function openWorkerChannel(options: WorkerChannelOptions): WorkerChannel {
  const { clock, generation, onNotice } = options
  const pendingRequests = new Map<number, PendingRequest>()
  const unsent: RingWorkerRequest[] = []
  let phase: 'starting' | 'ready' | 'ended' = 'starting'
  let pingTimer: RingTimerHandle | null = null
  let unansweredPings = 0

  function take(id: number): PendingRequest | undefined {
    const pending = pendingRequests.get(id)
    pendingRequests.delete(id)
    if (pendingRequests.size === 0) stopWatching()
    return pending
  }

  function post(request: RingWorkerRequest): void {
    try {
      worker.post(request)
    } catch (error) {
      take(request.id)?.reply.reject(error)
    }
  }

  function watch(): void {
    pingTimer ??= clock.setTimeout(ping, PING_INTERVAL_MS)
  }

  function stopWatching(): void {
    pingTimer?.cancel()
    pingTimer = null
  }

  function ping(): void {
    pingTimer = null
    watch()
    if (unansweredPings === MAX_UNANSWERED_PINGS) {
      // Its exit is then handled like a crash.
      if (options.canKill()) worker.kill()
    } else {
      // A worker can also hang before it is ready. It is not asked then, but it has to say something in time.
      unansweredPings += 1
      if (phase === 'ready') post({ type: 'request', id: options.takeRequestId(), method: 'ping' })
    }
  }

  function receive(message: unknown): void {
    if (phase === 'ended' || !isRingBleWorkerMessage(message)) return
    unansweredPings = 0
    switch (message.type) {
      case 'ready':
        phase = 'ready'
        for (const request of unsent.splice(0)) post(request)
        break
      case 'result':
        take(message.id)?.reply.resolve(message.result)
        break
      case 'error':
        take(message.id)?.reply.reject(deserializeWorkerError(message.error))
        break
      case 'progress':
        pendingRequests.get(message.id)?.onProgress?.(message.progress)
        break
      default:
        onNotice(message)
    }
  }

  function end(error: Error): void {
    if (phase === 'ended') return
    phase = 'ended'
    for (const id of [...pendingRequests.keys()]) take(id)?.reply.reject(error)
    options.onEnd(error)
  }

  const worker = options.host.startWorker({
    onMessage: receive,
    onExit: (exitCode) => end(new RingWorkerUnexpectedExitError(exitCode, generation)),
  })

  return {
    call(call, onProgress) {
      const request: RingWorkerRequest = { type: 'request', id: options.takeRequestId(), ...call }
      const reply = createDeferred<RingWorkerResult>()
      pendingRequests.set(request.id, { reply, onProgress })
      watch()
      if (phase === 'ready') post(request)
      else unsent.push(request)
      return reply.promise
    },
    terminate() {
      end(createWorkerTerminatedError(generation))
      worker.kill()
    },
  }
}
