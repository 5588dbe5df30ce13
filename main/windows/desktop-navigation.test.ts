import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { expect, test, vi } from 'vitest'
import { IpcCancelledError } from '#main/ipc/ipc-error'
import { createDesktopNavigation } from './desktop-navigation'

function setUp() {
  const page = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    isCrashed: () => false,
    isLoadingMainFrame: vi.fn(() => false),
    send: vi.fn(),
  })
  const window = Object.assign(new EventEmitter(), { id: 1, webContents: page, isDestroyed: () => false })
  const mainWindow = window as unknown as BrowserWindow
  const createMainWindow = vi.fn(async () => mainWindow)
  const failures: unknown[] = []
  const navigation = createDesktopNavigation({
    showAndFocus: () => {},
    showError: () => {},
    reportFailure: (error) => failures.push(error),
  })
  const start = () =>
    navigation.start({
      createMainWindow,
      focusContentRoute: async () => false,
      getMain: () => mainWindow,
    })
  const sentRoutes = () => page.send.mock.calls.map(([, route]) => route)
  return { navigation, start, createMainWindow, page, mainWindow, failures, sentRoutes }
}

test('the main window opens at the newest route that waits, and gets each later one once', async () => {
  const { navigation, start, createMainWindow, page, mainWindow, sentRoutes, failures } = setUp()
  void navigation.open('/old')
  void navigation.open('/new')
  const starting = start()
  void navigation.open('/new')
  await starting
  expect(createMainWindow.mock.calls).toEqual([['/new']])
  expect(sentRoutes()).toEqual([])

  // A reload replaces the first document before it takes the route.
  const opening = navigation.open('/later')
  await vi.waitFor(() => expect(sentRoutes()).toEqual(['/later']))
  page.emit('did-navigate')
  const requestId = page.send.mock.lastCall?.[2] as string
  navigation.receiveNavigateResult(mainWindow.webContents, { requestId, kind: 'received' })
  await opening
  expect(sentRoutes()).toEqual(['/later', '/later'])
  expect(failures).toEqual([])
})

test('a strict delivery ends with the answer of the page that was asked', async () => {
  vi.useFakeTimers()
  const { navigation, start, page, mainWindow } = setUp()
  await expect(navigation.openStrict('/early')).rejects.toThrow('unavailable')
  await start()

  const deliver = async () => {
    const settled = navigation.openStrict('/note').then(
      () => 'navigated',
      (error: Error) => (error instanceof IpcCancelledError ? 'cancelled' : error.message),
    )
    await vi.waitFor(() => expect(page.listenerCount('destroyed')).toBe(1))
    return { settled, requestId: page.send.mock.lastCall?.[2] as string }
  }

  const slow = await deliver()
  navigation.receiveNavigateResult(mainWindow.webContents, { requestId: slow.requestId, kind: 'received' })
  vi.advanceTimersByTime(60_000)
  const stranger = {} as typeof mainWindow.webContents
  navigation.receiveNavigateResult(stranger, { requestId: slow.requestId, kind: 'settled', status: 'failed' })
  navigation.receiveNavigateResult(mainWindow.webContents, {
    requestId: slow.requestId,
    kind: 'settled',
    status: 'cancelled',
  })
  expect(await slow.settled).toBe('cancelled')

  const silent = await deliver()
  vi.advanceTimersByTime(3000)
  expect(await silent.settled).toBe('Main renderer unavailable')

  page.isLoadingMainFrame.mockReturnValue(true)
  const loading = await deliver()
  vi.advanceTimersByTime(20_000)
  page.emit('did-navigate')
  await vi.waitFor(() => expect(page.send.mock.lastCall?.[2]).not.toBe(loading.requestId))
  const requestId = page.send.mock.lastCall?.[2] as string
  navigation.receiveNavigateResult(mainWindow.webContents, { requestId, kind: 'settled', status: 'navigated' })
  expect(await loading.settled).toBe('navigated')

  const lost = await deliver()
  page.emit('render-process-gone')
  expect(await lost.settled).toBe('Main renderer unavailable')
  expect(page.eventNames()).toEqual([])
  vi.useRealTimers()
})
