/*
 * Checks the environment handed to the forked worker and the redaction of its log lines, with a
 * mock in place of Electron's fork.
 */
import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { createRingWorkerHost } from './worker-host'

function setUp(isPackaged: boolean) {
  // A bare emitter is enough as the child, since starting a worker only attaches listeners to it.
  const fork = vi.fn().mockReturnValue(new EventEmitter())
  return {
    fork,
    host: createRingWorkerHost({
      utilityProcess: { fork },
      screen: { getPrimaryDisplay: vi.fn() },
      isPackaged,
      userDataDir: '',
    }),
  }
}

test.each([
  { isPackaged: false, socket: 'rings.sock' },
  { isPackaged: true, socket: undefined },
])('only an unpackaged run reaches simulated rings (packaged: $isPackaged)', ({ isPackaged, socket }) => {
  vi.stubEnv('TESSALOOM_RING_SOCKET', 'rings.sock')
  const { host, fork } = setUp(isPackaged)
  host.startWorker({ onMessage() {}, onExit() {} })
  // The third argument of fork holds the options. A packaged run must have lost the variable
  // although the process environment has it.
  expect(fork.mock.lastCall?.[2].env.TESSALOOM_RING_SOCKET).toBe(socket)
})

test("a log line of the worker loses the ring's name and addresses", () => {
  const info = vi.spyOn(console, 'info').mockImplementation(() => {})
  const message = 'lost "Anna\'s" AA:BB:CC:DD:EE:FF 0f8fad5b-d9cb-469f-a165-70867728950e'
  setUp(false).host.onWorkerLog({ level: 'warn', event: 'link', message })
  // The harmless start of the message has to survive, so dropping the whole line would fail.
  expect(info.mock.lastCall?.join(' ')).toContain('warn link lost')
  expect(info.mock.lastCall?.join(' ')).not.toMatch(/Anna|AA:BB|0f8fad5b/)
})
