/*
 * Calls registered handlers as a page would, without Electron, and checks the replies to bad
 * arguments and failures. Ordinary channels wrap their result or error, whereas bare channels
 * return their own shape. The real server and channel contracts are used; the senders, log and
 * fault report are stubs.
 */
import { expect, test } from 'vitest'
import { platformChannels } from '#shared/ipc/channels'
import { validateWindowOpenSpec } from '#shared/ipc/windows'
import { createIpcServer } from './ipc-server'

const { theme, windows, voiceInput } = platformChannels

function setUp() {
  // Registration stores each handler under its channel, and ask calls it from there with an empty
  // event.
  const handlers = new Map<string, (event: object, ...args: unknown[]) => unknown>()
  const ipc = createIpcServer({
    ipcMain: { handle: handlers.set.bind(handlers) } as never,
    senders: { register() {}, isTrusted: () => true, assert() {} },
    log: { info() {}, warn() {}, error() {} },
    reportFault() {},
  })
  return { ipc, ask: (channel: string, ...args: unknown[]) => handlers.get(channel)?.({}, ...args) }
}

// The message with 'permission' would count as a denied permission if it were judged by its words.
// The row shows that invalid arguments are recognised before that.
test.each([
  [theme.set, ['dark', 'one too many'], 'Invalid arguments'],
  [theme.set, ['permission'], 'Invalid app theme: permission'],
  [windows.open, [{ route: 'not found' }], 'Invalid window open spec: route'],
])('bad arguments of %s are a validation error: %j', async (channel, args, message) => {
  const { ipc, ask } = setUp()
  ipc.createIpcHandler(theme.set, () => {})
  ipc.createIpcHandler(windows.open, (spec) => validateWindowOpenSpec(spec).route)
  expect(await ask(channel, ...args)).toEqual({
    success: false,
    error: { code: 'VALIDATION_ERROR', message, retryable: false },
  })
})

test('a bare channel describes its own failures, and never runs with bad arguments', async () => {
  const { ipc, ask } = setUp()
  const channel = voiceInput.executeRingCommand
  // The handler always rejects, so a run would give the scan code. The other code for the argument
  // 7 proves that it was not run.
  ipc.createBareIpcHandler(
    channel,
    () => Promise.reject(new Error('broken')),
    ({ kind }) => ({ ok: false, code: kind === 'arguments' ? 'RING_INVALID_COMMAND' : 'RING_SCAN_FAILED' }),
  )
  expect([await ask(channel, 7), await ask(channel, { type: 'start_scan' })]).toEqual([
    { ok: false, code: 'RING_INVALID_COMMAND' },
    { ok: false, code: 'RING_SCAN_FAILED' },
  ])
})
