/*
 * Turns messages to a worker into calls that resolve to a vault result. Each call gets an id and a
 * timer and waits in a map until the reply with its id arrives. A timeout, a worker error or a
 * disposal ends the worker and fails every waiting call with one code, since they all share that
 * worker. The next call then starts a new one.
 */
import { type VaultErrorCode, type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { classifyOpfsError } from './opfs-errors'
import type {
  OpfsMetaOperations,
  OpfsMetaReply,
  OpfsMetaRequest,
  OpfsMetaRequestOf,
  OpfsMetaRequestType,
} from './opfs-meta-messages'

export const DEFAULT_META_RPC_TIMEOUT_MS = 4000
/** For requests that carry or finish whole files. */
export const BULK_META_RPC_TIMEOUT_MS = 30_000

export type OpfsMetaWorker = Pick<Worker, 'postMessage' | 'terminate' | 'onmessage' | 'onerror' | 'onmessageerror'>

export interface OpfsMetaWorkerClientOptions {
  createWorker?(): OpfsMetaWorker
  resolveCallTimeoutMs?(request: OpfsMetaRequest): number
}

export type OpfsMetaWorkerClient = ReturnType<typeof createOpfsMetaWorkerClient>

interface PendingCall {
  readonly timer: ReturnType<typeof setTimeout>
  resolve(reply: OpfsMetaReply): void
}

const createOwnWorker = () => new Worker(new URL('./opfs-meta.worker.ts', import.meta.url), { type: 'module' })

function defaultTimeoutOf({ type }: OpfsMetaRequest): number {
  const isBulk = type === 'write-asset' || type === 'transcode-finalize'
  return isBulk ? BULK_META_RPC_TIMEOUT_MS : DEFAULT_META_RPC_TIMEOUT_MS
}

/** Starts the worker on the first call. One that lets a call time out is ended, and the next call starts another. */
export function createOpfsMetaWorkerClient({
  createWorker = createOwnWorker,
  resolveCallTimeoutMs = defaultTimeoutOf,
}: OpfsMetaWorkerClientOptions = {}) {
  const pending = new Map<number, PendingCall>()
  let current: OpfsMetaWorker | null = null
  let spawnCount = 0
  // Not reset with a new worker, so an id is never used twice within a client.
  let nextId = 1

  function settle(reply: OpfsMetaReply): void {
    const call = pending.get(reply.id)
    // A reply whose call is already settled is dropped, so the first outcome stands.
    if (call === undefined) return
    pending.delete(reply.id)
    clearTimeout(call.timer)
    call.resolve(reply)
  }

  /** Detached from its listeners, the old worker can no longer answer a call of its successor. */
  function tearDown(code: VaultErrorCode): void {
    if (current !== null) {
      current.onmessage = current.onerror = current.onmessageerror = null
      current.terminate()
      current = null
    }
    // The ids are copied first because `settle` deletes from the map.
    for (const id of [...pending.keys()]) settle({ type: 'err', id, code })
  }

  function startWorker(): OpfsMetaWorker {
    const worker = createWorker()
    spawnCount += 1
    worker.onmessage = ({ data }: MessageEvent<OpfsMetaReply>) => settle(data)
    // Neither event names a request, so no single call can be blamed and all of them fail.
    worker.onerror = worker.onmessageerror = () => tearDown('io-failed')
    return worker
  }

  function send(worker: OpfsMetaWorker, request: OpfsMetaRequest, transfer: Transferable[]): Promise<OpfsMetaReply> {
    const { id } = request
    const timeoutMs = resolveCallTimeoutMs(request)
    return new Promise((resolve) => {
      const timer = setTimeout(() => pending.has(id) && tearDown('io-failed'), timeoutMs)
      // Registered before sending, so that the `catch` below finds the call and clears its timer.
      pending.set(id, { timer, resolve })
      try {
        worker.postMessage(request, transfer)
      } catch {
        // Only this call fails; the worker and the other waiting calls go on.
        settle({ type: 'err', id, code: 'io-failed' })
      }
    })
  }

  return {
    /** `build` receives the id of the call. */
    async call<Type extends OpfsMetaRequestType>(
      build: (id: number) => OpfsMetaRequestOf<Type>,
      transfer: Transferable[] = [],
    ): Promise<VaultResult<OpfsMetaOperations[Type]['reply']>> {
      // Only the default needs the global `Worker`; a client given its own `createWorker` works
      // without it.
      if (globalThis.Worker === undefined && createWorker === createOwnWorker) return vaultErr('storage-unavailable')
      try {
        current ??= startWorker()
      } catch (cause) {
        // `current` stays null when the start fails, so the next call tries again.
        return vaultErr(classifyOpfsError(cause))
      }
      // No `await` comes before this line, so the request has been posted by the time `call`
      // returns its promise.
      const reply = await send(current, build(nextId++) as OpfsMetaRequest, transfer)
      // The worker replies to each request with that request's reply type.
      return reply.type === 'err' ? vaultErr(reply.code) : vaultOk(reply as OpfsMetaOperations[Type]['reply'])
    },
    getSpawnCount: () => spawnCount,
    dispose: () => tearDown('aborted'),
  }
}

let shared: OpfsMetaWorkerClient | undefined

/**
 * Callers share one client and thus one worker at a time, so a timeout in one caller's request
 * also fails the others' waiting calls.
 */
export function getSharedOpfsMetaWorkerClient(): OpfsMetaWorkerClient {
  shared ??= createOpfsMetaWorkerClient()
  return shared
}
