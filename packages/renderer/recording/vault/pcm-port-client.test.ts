/*
 * Drives the client through a fake port: an event target with spies for postMessage and close, on
 * which the tests dispatch replies by hand. Request ids start at 1 for each new client, which is
 * why the replies can name them.
 */
import { expect, test, vi } from 'vitest'
import { vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { createPcmPortClient } from './pcm-port-client'

function setUp() {
  const port = Object.assign(new EventTarget(), { postMessage: vi.fn(), start() {}, close: vi.fn() })
  const onPersistFailed = vi.fn()
  const options = { recordingId: 'r', channels: 1, resumeTailFrame: null, onPersistFailed } as const
  const client = createPcmPortClient({ ...options, port: port as unknown as MessagePort })
  return {
    client,
    port,
    onPersistFailed,
    reply: (data: object) => port.dispatchEvent(new MessageEvent('message', { data })),
  }
}

test('a write beyond the limit fails at once', async () => {
  const { client, port, reply, onPersistFailed } = setUp()
  const first = client.writeAt(0, new Uint8Array(448_000))
  // The first write fills the limit exactly and is accepted, so one more byte is too much. It
  // fails before anything is posted, hence the single postMessage call below.
  expect(await client.writeAt(448_000, new Uint8Array(1))).toEqual(vaultErr('io-failed'))
  // A reply with an unknown id must not change the count of bytes in flight.
  reply({ type: 'ack', id: 99 })
  expect(client.getInFlightBytes()).toBe(448_000)
  reply({ type: 'ack', id: 1 })
  expect([await first, client.getInFlightBytes()]).toEqual([vaultOk(), 0])
  expect(port.postMessage).toHaveBeenCalledTimes(1)
  expect(onPersistFailed.mock.calls).toEqual([['io']])
})

test('only the bytes of the view up to truncateTo are sent, and a full disk is reported', async () => {
  const { client, port, reply, onPersistFailed } = setUp()
  expect(await client.writeAt(-1, new Uint8Array(1))).toEqual(vaultErr('invalid-key'))
  // The view holds 2, 3, 4. From offset 10, truncateTo 12 leaves room for two bytes, so 2 and 3
  // are sent. The rejected write above used up no id, so this one is 1.
  const writing = client.writeAt(10, new Uint8Array([1, 2, 3, 4]).subarray(1), { truncateTo: 12 })
  reply({ type: 'error', id: 1, code: 'storage-full' })
  expect(await writing).toEqual(vaultErr('storage-full'))
  expect(port.postMessage.mock.calls).toEqual([
    [{ type: 'write', id: 1, offset: 10, buffer: new Uint8Array([2, 3]).buffer, truncateTo: 12 }],
  ])
  expect(onPersistFailed.mock.calls).toEqual([['storage-full']])
})

test('closing ends what is still pending, without reporting it', async () => {
  const { client, port, reply, onPersistFailed } = setUp()
  // sync takes id 1 and close id 2. Only the close is answered, so the sync is still pending at
  // shutdown.
  const calls = [client.sync(), client.close()]
  reply({ type: 'ack', id: 2 })
  expect(await Promise.all(calls)).toEqual([vaultErr('aborted'), vaultOk()])
  expect([await client.getPayloadSize(), await client.close()]).toEqual([vaultErr('aborted'), vaultOk()])
  expect(port.close).toHaveBeenCalledOnce()
  expect(onPersistFailed).not.toHaveBeenCalled()
})
