/*
 * Exercises the worker client with fake timers and fake workers that reply only on command. Each
 * started worker is recorded with its requests and whether it was terminated, so the tests can
 * tell which worker got a call and which calls failed together.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { createOpfsMetaWorkerClient, type OpfsMetaWorker } from './opfs-meta-client'
import type { OpfsMetaReply, OpfsMetaRequest } from './opfs-meta-messages'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Workers that answer when they are told to. */
function createWorkers() {
  const workers: { requests: OpfsMetaRequest[]; isEnded: boolean; reply(reply: OpfsMetaReply): void }[] = []
  const client = createOpfsMetaWorkerClient({
    createWorker() {
      const worker: OpfsMetaWorker = {
        onmessage: null,
        onerror: null,
        onmessageerror: null,
        postMessage(request: OpfsMetaRequest) {
          // Throws on data that cannot be cloned, as a real `postMessage` does, and does so before
          // the request is recorded.
          structuredClone(request)
          state.requests.push(request)
        },
        terminate() {
          state.isEnded = true
        },
      }
      const onmessage = (data: OpfsMetaReply) => worker.onmessage?.call(worker as Worker, { data } as MessageEvent)
      const state = { requests: [] as OpfsMetaRequest[], isEnded: false, reply: onmessage }
      workers.push(state)
      return worker
    },
  })
  return { client, workers }
}

const recordingId = 'local-0a1b2c3d-0000-4000-8000-000000000001'

test('a call that gets no answer ends the worker for all, and the next call starts another', async () => {
  const { client, workers } = createWorkers()
  // The probes may take 4000 ms and the asset 30,000 ms, yet the first timeout at 4000 ms fails
  // all three.
  const calls = [1, 2].map(() => client.call((id) => ({ type: 'probe-opfs', id })))
  const asset = client.call((id) => ({
    type: 'write-asset',
    id,
    recordingId,
    assetId: 'a',
    buffer: new ArrayBuffer(1),
  }))
  await vi.advanceTimersByTimeAsync(3999)
  expect(workers[0]?.isEnded).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect(await Promise.all([...calls, asset])).toEqual([1, 2, 3].map(() => vaultErr('io-failed')))
  expect(workers[0]?.isEnded).toBe(true)

  const next = client.call((id) => ({ type: 'write-asset', id, recordingId, assetId: 'a', buffer: new ArrayBuffer(1) }))
  // Ids go on across workers: 1 to 3 were used on the first, so this call gets 4.
  expect(workers[1]?.requests).toMatchObject([{ id: 4 }])
  // The ended worker has lost its handler, so its error for the same id goes nowhere.
  workers[0]?.reply({ type: 'err', id: 4, code: 'corrupted' })
  // Ten seconds are still within the 30 seconds that an asset gets.
  await vi.advanceTimersByTimeAsync(10_000)
  workers[1]?.reply({ type: 'ok', id: 4 })
  expect(await next).toEqual(vaultOk({ type: 'ok', id: 4 }))
  expect(client.getSpawnCount()).toBe(2)
})

test('a request that cannot be sent fails alone, and a disposed client can be used again', async () => {
  const { client, workers } = createWorkers()
  const waiting = client.call((id) => ({ type: 'probe-opfs', id }))
  // A function cannot be cloned, so sending this request throws. It has used up id 2 all the same,
  // which is why the last call is number 3.
  const unsendable = (() => {}) as unknown as string
  expect(await client.call((id) => ({ type: 'repair-pcm-tail', id, recordingId: unsendable }))).toEqual(
    vaultErr('io-failed'),
  )
  client.dispose()
  expect(await waiting).toEqual(vaultErr('aborted'))
  const again = client.call((id) => ({ type: 'probe-opfs', id }))
  workers[1]?.reply({ type: 'err', id: 3, code: 'storage-full' })
  expect(await again).toEqual(vaultErr('storage-full'))
})
