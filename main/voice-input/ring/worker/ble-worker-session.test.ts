/*
 * Drives a worker session over a fake SDK and checks the order and content of what it posts.
 * `setUp` builds a session with two rings, and its `send` posts requests, lets them settle and
 * returns short summaries such as `2 void`. The number is the request id, which counts up from 1
 * within a test, so expected replies depend on how many requests came before.
 */
import { EventEmitter } from 'node:events'
import { setImmediate as settle } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { createFakeRing, createFakeSdk, NO_FLASH_MARKS, never } from '../fake-sdk.fixture'
import { isRingBleWorkerMessage, type RingWorkerMessage } from './ble-protocol'
import { createRingBleWorkerSession } from './ble-worker-session'
import { createDefaultBleWorkerClientOptions } from './sdk-options'
import type { SdkOtaClient } from './sdk-ports'

/**
 * The screen size sits on both limits of the allowed range, so the tests that connect also show
 * that 1 and 65,535 are accepted.
 */
const CONNECT = { method: 'connect', deviceId: 'a', hidWidth: 1, hidHeight: 65_535 }
const DISCONNECT = { method: 'disconnect', deviceId: 'a' }
const UPDATE = { method: 'updateFirmware', otaScheme: 'NORDIC', deviceId: 'a', firmware: new Uint8Array(4) }

/**
 * A message that breaks the protocol shows up as `invalid`, so each expected list checks the
 * message format as well.
 */
function summarize(message: RingWorkerMessage): string {
  if (!isRingBleWorkerMessage(message)) return 'invalid'
  // Takes the last value of the result, which relies on `kind` coming first: `{ kind: 'void' }`
  // gives `void`, and a version result gives the version.
  if (message.type === 'result') return `${message.id} ${Object.values(message.result).at(-1)}`
  if (message.type === 'error') return `${message.id} ${message.error.code ?? message.error.message}`
  if (message.type !== 'event') return message.type
  return message.payload.event === 'stateChange' ? message.payload.state : message.payload.event
}

function setUp() {
  const ring = createFakeRing('a', 'A')
  const otherRing = createFakeRing('b', 'B')
  const { manager, radio } = createFakeSdk([ring, otherRing])
  const flash = createDeferred()
  // The flash stays open until `close` rejects it, so an update in these tests ends only by being
  // cancelled, with the message `closed`.
  const ota: SdkOtaClient = Object.assign(new EventEmitter<never>(), {
    startOta: () => flash.promise,
    close: async () => flash.reject(new Error('closed')),
  })
  const messages: RingWorkerMessage[] = []
  const session = createRingBleWorkerSession({
    manager,
    clientOptions: createDefaultBleWorkerClientOptions('mac'),
    flashMarks: NO_FLASH_MARKS,
    createOtaClient: () => ota,
    post: (message) => messages.push(message),
  })
  let lastId = 0

  /** Sends the requests at once, and returns what the worker has sent since the last call. */
  async function send(...requests: object[]): Promise<string[]> {
    // The requests go out in one run without waiting for each other. The spread comes last, so a
    // request may bring its own id, though the counter still moves on.
    for (const request of requests)
      session.handleParentPortMessage({ data: { type: 'request', id: ++lastId, ...request } })
    // Gives pending promise callbacks time to run, so the replies that wait on nothing else are in
    // `messages` by then.
    await settle()
    return messages.splice(0).map(summarize)
  }
  return { ring, otherRing, manager, radio, ota, session, send }
}

test.each([
  ['an extra key', { method: 'getVersion', deviceId: 'a', system: 1 }],
  ['a screen too wide', { ...CONNECT, hidWidth: 65_536 }],
  ['firmware that is no byte array', { ...UPDATE, firmware: [1] }],
  ['a reserved key in a loose record', { ...UPDATE, otaOptions: { constructor: 1 } }],
  ['a record that is an instance', { ...UPDATE, otaOptions: new Date() }],
])('refuses a request with %s', async (_, request) => {
  // The second copy has no valid id and must get no reply, hence the single entry.
  expect(await setUp().send(request, { ...request, id: 1.5 })).toEqual(['1 ERR_RING_INVALID_ARGUMENT'])
})

test('says "connected" before each reply to a connect, and "disconnected" once for a drop', async () => {
  const { ring, radio, send } = setUp()
  expect(await send(DISCONNECT, CONNECT)).toEqual(expect.arrayContaining(['1 ERR_RING_STATE_CONFLICT', '2 void']))
  // The ring is connected already, and the session still repeats the state ahead of the reply.
  expect(await send(CONNECT)).toEqual(['connected', '3 void'])
  ring.drop()
  ring.drop()
  expect(await send({ method: 'getVersion', deviceId: 'a' })).toEqual(['disconnected', '4 ERR_RING_STATE_CONFLICT'])
  expect(radio.releasedIds).toEqual(['a'])
})

test('a command finds out about a drop that the SDK did not report', async () => {
  const { ring, send } = setUp()
  await send(CONNECT)
  // No event is emitted, so `disconnected` has to come from handling the command.
  ring.state = 'failed'
  expect(await send({ method: 'readRssi', deviceId: 'a' })).toEqual(['disconnected', '2 ERR_RING_STATE_CONFLICT'])
})

test.each([
  { next: CONNECT, replies: ['1 ERR_RING_CANCELLED', 'connected', '2 void'] },
  { next: DISCONNECT, replies: ['1 ERR_RING_CANCELLED', '2 void'] },
])('a $next.method cancels the connect in flight and releases the ring once', async ({ next, replies }) => {
  const { ring, radio, send } = setUp()
  // Only the first connect gets `never`. Later ones resolve at once, so the connect that takes
  // over can finish.
  ring.beforeConnect = vi.fn(async () => {}).mockImplementationOnce(never)
  await send(CONNECT)
  // Both lists are sorted because the order of the two requests' replies is not part of the check.
  expect([(await send(next)).sort(), radio.releasedIds]).toEqual([replies.sort(), ['a']])
})

test("a connect waits for another ring's release", async () => {
  const { manager, send } = setUp()
  const release = createDeferred()
  // Holds the release of ring `a` open. The connect to `b` is request 3, and its reply may appear
  // only after `release` resolves.
  manager.disconnectDevice = () => release.promise
  await send(CONNECT)
  expect(await send(DISCONNECT, { ...CONNECT, deviceId: 'b' })).toEqual(['disconnected'])
  release.resolve()
  expect(await send()).toContain('3 void')
})

test('makes up for what an older client lacks, and sends only events that the core accepts', async () => {
  const { ring, send } = setUp()
  await send(CONNECT)
  const notice = { reason: 'oldSequenceRestart', expectedSeq: 9, observedSeq: 0, raw: [1] } as const
  // No raw bytes are passed although the protocol demands them, so a summary of `key` rather than
  // `invalid` shows that they were filled in.
  ring.events.emit('key', 2)
  ring.events.emit('audioDiscontinuity', notice)
  // `ECONNRESET` is not an SDK code and would make the event invalid if it were passed on.
  ring.events.emit('error', Object.assign(new Error('reset'), { code: 'ECONNRESET' }))
  expect(await send({ method: 'getHardwareVersion', deviceId: 'a' })).toEqual([
    'key',
    'audioDiscontinuity',
    'error',
    '2 R1',
  ])
  expect(await send({ method: 'syncTime', deviceId: 'a', timestampMs: 1 })).toEqual(['3 void'])
})

test('an update takes the ring over, refuses others, and ends with a disconnect', async () => {
  const { ota, send } = setUp()
  const report = () => ota.emit('otaProgress', { percent: 5, phase: 'firmware' })
  await send(CONNECT)
  expect(await send(UPDATE)).toEqual(['disconnected'])
  report()
  expect(await send(CONNECT, UPDATE)).toEqual(['progress', '3 ERR_RING_STATE_CONFLICT', '4 ERR_RING_STATE_CONFLICT'])
  // Not awaited yet: the disconnect has been handed over, and the progress reported next must no
  // longer reach the core.
  const replies = send(DISCONNECT)
  report()
  expect(await replies).toEqual(['2 closed', '5 void'])
})

test('shutting down releases connected and connecting rings', async () => {
  const { otherRing, radio, session, send } = setUp()
  otherRing.beforeConnect = never
  await send(CONNECT, { ...CONNECT, deviceId: 'b' })
  await session.disconnectAll()
  // Ring `b` comes first because connects in flight are cancelled before connected rings are let
  // go.
  expect([(await send()).sort(), radio.releasedIds]).toEqual([
    ['2 ERR_RING_CANCELLED', 'disconnected'],
    ['b', 'a'],
  ])
})
