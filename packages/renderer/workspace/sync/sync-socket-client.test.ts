import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { encodeEnvelope } from '#shared/backend-api/socket'
import { SYNC_LOG, syncLogContext } from './sync-log'
import { classifySyncMessage } from './sync-signals'
import { buildSyncSocketUrl, createSyncSocketClient, type SyncSocketClientOptions } from './sync-socket-client'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function startClient(changes: Partial<SyncSocketClientOptions> = {}) {
  const sockets: Map<string, (event: never) => void>[] = []
  const options = {
    url: 'ws://backend',
    random: () => 0.5,
    logger: { debug: vi.fn(), warn: vi.fn() },
    onEnvelope: vi.fn(),
    onOpenRefresh: vi.fn(),
    onClosed: vi.fn(),
    onAuthFailure: vi.fn(),
  }
  const client = createSyncSocketClient({
    ...options,
    createSocket() {
      const listeners = new Map<string, (event: never) => void>()
      sockets.push(listeners)
      const methods = {
        send() {},
        close() {},
        removeEventListener() {},
        addEventListener: listeners.set.bind(listeners),
      }
      return { binaryType: '', readyState: 1, bufferedAmount: 0, ...methods }
    },
    ...changes,
  })
  client.start()
  const emit = (type: string, event: object = {}) => sockets.at(-1)?.get(type)?.(event as never)
  return { ...options, client, sockets, emit }
}

const frame = { data: encodeEnvelope({ messageId: 302 }) }

test('waits longer after each failed connection, up to 30 s, and starts over after an open', () => {
  const { emit, logger, onOpenRefresh } = startClient()
  for (let failures = 0; failures < 7; failures += 1) {
    emit('close', { code: 1006 })
    vi.runOnlyPendingTimers()
  }
  emit('open')
  emit('close', { code: 1006 })
  expect(logger.debug.mock.calls.map(([, { delay }]) => delay / 1000)).toEqual([1, 2, 4, 8, 16, 30, 30, 1])
  expect(onOpenRefresh).toHaveBeenCalledOnce()
})

test('connects at once when it is hurried while it waits, and makes no second socket', () => {
  const { emit, client, sockets } = startClient()
  client.hurry()
  expect(sockets).toHaveLength(1)
  emit('close', { code: 1006 })
  client.hurry()
  expect(sockets).toHaveLength(2)
  vi.runAllTimers()
  expect(sockets).toHaveLength(2)
})

test('does not reconnect after its token was refused', () => {
  const { emit, client, sockets, onAuthFailure } = startClient()
  emit('close', { code: 4401 })
  client.hurry()
  vi.runAllTimers()
  expect([sockets.length, onAuthFailure.mock.calls]).toEqual([1, [[4401]]])
})

test('drops a frame that was still being read, and the close, once it is stopped', async () => {
  const { emit, client, sockets, onEnvelope } = startClient()
  emit('message', frame)
  client.stop()
  emit('close', { code: 1006 })
  await vi.runAllTimersAsync()
  expect([sockets.length, onEnvelope.mock.calls]).toEqual([1, []])
})

test('goes on after a damaged frame and after a failing handler', async () => {
  const { emit, logger, onEnvelope } = startClient()
  onEnvelope.mockRejectedValueOnce(new Error('no'))
  for (const event of [{ data: Uint8Array.of(255, 255) }, frame, frame]) emit('message', event)
  await vi.runAllTimersAsync()
  expect(logger.warn.mock.calls.map(([message]) => message)).toEqual([SYNC_LOG.decodeFailed, SYNC_LOG.handlerFailed])
  expect(onEnvelope).toHaveBeenCalledTimes(2)
})

test('retries when the socket cannot be created, and keeps the token out of the log', () => {
  const createSocket = vi.fn(() => {
    throw new Error("The subprotocol 'x-access-token_se/cret' is invalid.", { cause: { text: 'secret' } })
  })
  const { logger } = startClient({ createSocket })
  vi.advanceTimersByTime(1000)
  expect(createSocket).toHaveBeenCalledTimes(2)
  const [message, error] = logger.warn.mock.calls[0] ?? []
  expect(JSON.stringify(syncLogContext(message, error))).not.toContain('cret')
})

test('builds the socket URL from the API URL', () => {
  const build = (baseUrl: string) => buildSyncSocketUrl({ baseUrl, platform: 'desktop' })
  expect(build('https://host/app/api/?a=1#b')).toBe('wss://host/app/websocket?platform=desktop&schema=2')
  expect(() => build('file:///api')).toThrow('Unsupported WebSocket sync base URL protocol: file:')
})

test.each([
  [
    { provider: ' Google ', changedAt: '' },
    { provider: 'google', calendarId: '', changeId: '', changedAt: 0 },
  ],
  [
    { provider: 'outlook', calendarId: 7, changedAt: '12' },
    { provider: 'outlook', calendarId: '', changedAt: 12 },
  ],
  [{ provider: 'other' }, null],
  ['text', null],
])('reads the external calendar change %j', (payload, notification) => {
  expect(classifySyncMessage(312, new TextEncoder().encode(JSON.stringify(payload)))).toMatchObject(
    notification === null ? { status: 'ignored' } : { signal: { notification } },
  )
})
