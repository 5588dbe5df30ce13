import { createDeferred, type Deferred } from '#shared/async/deferred'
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

type WithoutEnvelope<Request> = Request extends unknown ? Omit<Request, 'type' | 'id'> : never

export type WorkerCall = WithoutEnvelope<RingWorkerRequest>
/** A message that answers no request. */
export type WorkerNotice = Extract<RingWorkerMessage, { type: 'discover' | 'scanError' | 'log' | 'event' }>

export interface WorkerChannelOptions {
  readonly host: RingWorkerHost
  readonly generation: number
  takeRequestId(): number
  onNotice(notice: WorkerNotice): void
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
  const { generation, onNotice } = options
  const pendingRequests = new Map<number, PendingRequest>()
  const unsent: RingWorkerRequest[] = []
  let phase: 'starting' | 'ready' | 'ended' = 'starting'

  function take(id: number): PendingRequest | undefined {
    const pending = pendingRequests.get(id)
    pendingRequests.delete(id)
    return pending
  }

  function post(request: RingWorkerRequest): void {
    try {
      worker.post(request)
    } catch (error) {
      take(request.id)?.reply.reject(error)
    }
  }

  function receive(message: unknown): void {
    if (phase === 'ended' || !isRingBleWorkerMessage(message)) return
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
