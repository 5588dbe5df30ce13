import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { platformChannels } from '#shared/ipc/channels'
import type { ContentLeaveRequest } from '#shared/ipc/content-windows'
import { createContentWindowController } from './content-window-controller'
import { READY_TIMEOUT_MS } from './detached-windows'
import { createFakeWindow, emitPreventable } from './fake-window.fixture'
import { RECEIPT_TIMEOUT_MS } from './leave-requests'

type Behaviour = 'allows' | 'refuses' | 'hangs' | 'is loading' | 'asks the user' | 'has no responder'

const NOTE = { kind: 'note', id: 'n1' } as const
const settle = () => vi.advanceTimersByTimeAsync(0)

function setUp(...behaviours: Behaviour[]) {
  const heard: string[] = []
  const windows: BrowserWindow[] = []
  const app = { isQuitting: false, mayCutUploads: true, mayDropHanging: false, activated: [] as number[] }

  function addWindow(first: Behaviour) {
    let behaviour = first
    const fake = createFakeWindow(windows.length + 1, (channel, payload) => {
      if (channel !== platformChannels.contentWindows.request) return
      const { action, requestId } = payload as ContentLeaveRequest
      heard.push(`${fake.window.id} ${action}`)
      if (behaviour === 'hangs') return
      if (behaviour === 'is loading') {
        behaviour = 'allows'
        return
      }
      controller.received(fake.window, requestId, behaviour !== 'has no responder')
      if (behaviour === 'allows' || behaviour === 'refuses')
        controller.reply(fake.window, requestId, behaviour === 'allows')
      // An answer from another window must not count.
      else controller.reply(createFakeWindow(99).window, requestId, true)
    })
    windows.push(fake.window)
    return fake
  }

  const controller = createContentWindowController({
    create: () => addWindow('allows').window,
    load: async () => {},
    getAll: () => windows.filter((window) => !window.isDestroyed()),
    getMain: () => main.window,
    activate: (window) => app.activated.push(window.id),
    isQuitting: () => app.isQuitting,
    confirmPendingUploads: async () => app.mayCutUploads,
    confirmUnanswered: async () => app.mayDropHanging,
    showsOwnDocument: () => true,
  })
  const [first = 'allows', ...others] = behaviours
  const main = addWindow(first)
  for (const { window } of [main, ...others.map(addWindow)]) controller.protectWindow(window)
  const newest = () => windows.at(-1) ?? main.window
  return { controller, heard, app, main, newest }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each<[Behaviour[], boolean, string]>([
  [['allows', 'has no responder'], true, '1 prepare, 2 prepare, 1 release, 2 release, 1 resume, 2 resume'],
  [['allows', 'refuses', 'allows'], false, '1 prepare, 2 prepare, 1 resume, 2 resume, 3 resume'],
])('pages %j let an action run: %s', async (behaviours, allowed, messages) => {
  const { controller, heard } = setUp(...behaviours)
  const action = vi.fn()
  expect(await controller.withPreparedContents(action)).toBe(allowed)
  expect(action).toHaveBeenCalledTimes(allowed ? 1 : 0)
  expect(heard.join(', ')).toBe(messages)
})

test.each([false, true])('whether a page that hangs holds up a leave is for the user to say: %s', async (dropped) => {
  const { controller, app, main } = setUp('hangs')
  app.mayDropHanging = dropped
  const ended = vi.fn()
  void controller.withPreparedContents(() => {}).then(ended)
  await vi.advanceTimersByTimeAsync(RECEIPT_TIMEOUT_MS - 1)
  expect(await controller.withPreparedContents(() => {})).toBe(false)
  expect(ended).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(ended).toHaveBeenCalledWith(dropped)
  expect(main.window.isDestroyed()).toBe(dropped)
})

test.each(['render-process-gone', 'did-navigate', 'unresponsive'])(
  'a page that asks the user has until %s',
  async (event) => {
    const { controller, main } = setUp('asks the user')
    const ended = vi.fn()
    void controller.withPreparedContents(() => {}).then(ended)
    await vi.advanceTimersByTimeAsync(100 * RECEIPT_TIMEOUT_MS)
    expect(ended).not.toHaveBeenCalled()
    main.window.webContents.emit(event)
    await settle()
    expect(ended).toHaveBeenCalledWith(false)
  },
)

test('a page that was still loading is asked again once it has loaded, and only then', async () => {
  const { controller, heard, main } = setUp('is loading')
  const { webContents } = main.window
  const ended = vi.fn()
  void controller.withPreparedContents(() => {}).then(ended)
  await settle()
  for (const event of ['did-navigate', 'dom-ready']) webContents.emit(event)
  await settle()
  expect(ended).toHaveBeenCalledWith(true)
  webContents.emit('dom-ready')
  expect(heard).toEqual(['1 prepare', '1 prepare', '1 release', '1 resume'])
})

test('no page is released when the user keeps uploading, on a quit or on closing a window', async () => {
  const { controller, heard, app, main } = setUp('allows')
  app.mayCutUploads = false
  expect(await controller.withPreparedContents(() => {}, 'quit')).toBe(false)
  main.window.close()
  await settle()
  expect(heard).toEqual(['1 prepare', '1 resume', '1 prepare', '1 resume'])
})

test('a crashed page is not asked', async () => {
  const { controller, main } = setUp('hangs')
  main.state.crashed = true
  expect(await controller.withPreparedContents(() => {})).toBe(true)
})

test('pages resume after a failed action, but not after a quit or a reset', async () => {
  const { controller, heard, app } = setUp('allows')
  await expect(controller.withPreparedContents(() => Promise.reject(new Error('disk full')))).rejects.toThrow(
    'disk full',
  )
  await controller.withPreparedContents(controller.reset)
  await controller.withPreparedContents(() => Object.assign(app, { isQuitting: true }), 'quit')
  expect(heard.filter((message) => message.endsWith('resume'))).toHaveLength(1)
})

test('a window closes only when its page and its uploads allow it', async () => {
  const { main, app, heard } = setUp('allows')
  app.mayCutUploads = false
  main.window.close()
  main.window.close()
  await settle()
  expect([main.state.destroyed, ...heard]).toEqual([false, '1 prepare', '1 resume'])
  app.mayCutUploads = true
  main.window.close()
  await settle()
  expect(main.state.destroyed).toBe(true)
})

test('a held unload becomes a leave and one permitted reload', async () => {
  const { main } = setUp('allows')
  const isOverruled = () => emitPreventable(main.window.webContents, 'will-prevent-unload')
  expect(isOverruled()).toBe(false)
  await settle()
  expect([main.state.reloads, isOverruled(), isOverruled()]).toEqual([1, true, false])
})

test('content gets one window, which has it only after the main window let it go', async () => {
  const { controller, heard, main, newest, app } = setUp('allows')
  const openings = [controller.open('ida', NOTE), controller.open('ida', NOTE)]
  await settle()
  expect(controller.snapshot(newest())).toEqual({ windowId: '2', target: NOTE, locations: [] })
  controller.ready(newest())
  expect(await Promise.all(openings)).toEqual(['2', '2'])
  expect(heard).toEqual(['1 prepare', '1 prepare', '1 release'])
  expect(controller.snapshot(main.window).locations).toEqual([{ target: NOTE, windowId: '2' }])
  expect([await controller.focus(NOTE), app.activated]).toEqual([true, [2, 2]])

  await expect(controller.open('bob', NOTE)).rejects.toThrow('Content identity changed')
  controller.reset()
  expect([newest().isDestroyed(), await controller.focus(NOTE)]).toEqual([true, false])
})

test('a window that never gets ready is destroyed, and the main window keeps the content', async () => {
  const { controller, heard, newest } = setUp('allows')
  const failure = expect(controller.open('ida', NOTE)).rejects.toThrow('Content window failed to load')
  await vi.advanceTimersByTimeAsync(READY_TIMEOUT_MS)
  await failure
  expect([newest().isDestroyed(), ...heard]).toEqual([true, '1 prepare', '1 resume'])
})
