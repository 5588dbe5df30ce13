/*
 * Checks which errors count as passing network trouble and what the two process handlers do with
 * the rest: log and survive, or throw on.
 */
import { expect, test, vi } from 'vitest'
import {
  createUncaughtExceptionHandler,
  createUnhandledRejectionHandler,
  extractTransientNetworkErrorCode,
} from './process-errors'

/**
 * Replaces the stack with a frame of Electron's loader, which makes codes outside the fixed list
 * count as transient, too.
 */
const fromHost = (message: string) =>
  Object.assign(new Error(message), { stack: 'at SimpleURLLoaderWrapper.<anonymous>' })

// A bare `net::ERR_` has no letters after the underscore, so the pattern finds no code and the
// fallback name is returned. A plain string is not an `Error` and gives null.
test.each([
  [new Error('net::ERR_NETWORK_CHANGED'), 'ERR_NETWORK_CHANGED'],
  [new Error('net::ERR_CERT_INVALID'), null],
  [fromHost('net::ERR_CERT_INVALID'), 'ERR_CERT_INVALID'],
  [fromHost('net::ERR_'), 'ERR_UNLISTED_SIMPLE_URL_LOADER'],
  ['net::ERR_TIMED_OUT', null],
])('%s is transient: %s', (error, code) => {
  expect(extractTransientNetworkErrorCode(error)).toBe(code)
})

test('a stray rejection is survived only while fault reports are on', () => {
  const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() }
  const handler = (active: boolean) => createUnhandledRejectionHandler({ log, isSentryActive: () => active })
  expect(() => handler(false)('lost')).toThrow('lost')
  handler(true)('lost')
  expect(log.error).toHaveBeenCalledWith('process', 'Unhandled promise rejection', { name: 'Error' })
  // A transient error is only warned about, even with reports off.
  handler(false)(new Error('net::ERR_TIMED_OUT'))
  expect(log.warn).toHaveBeenCalledOnce()
})

test('a crash is logged and flushed before it ends the process', () => {
  const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() }
  const flushLog = vi.fn()
  expect(() => createUncaughtExceptionHandler({ log, flushLog })(new Error('broken'))).toThrow('broken')
  expect(log.error).toHaveBeenCalledWith('process', 'Uncaught exception', { error: expect.stringContaining('broken') })
  // Flushing first would leave the crash line in the buffer when the process ends.
  expect(flushLog).toHaveBeenCalledAfter(log.error)
})
