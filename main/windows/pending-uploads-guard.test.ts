import { expect, test, vi } from 'vitest'
import { createFakeWindow, emitPreventable } from './content-windows/fake-window.fixture'
import { createPendingUploadsGuard, type PendingUploadsGuardOptions } from './pending-uploads-guard'

function setUp(response: number) {
  const showMessageBox = vi.fn<PendingUploadsGuardOptions['showMessageBox']>(async () => response)
  const guard = createPendingUploadsGuard({
    getLocale: () => 'zh-TW',
    isQuitting: () => false,
    isLeaveManaged: () => false,
    showMessageBox,
  })
  return { guard, showMessageBox }
}

test('two uploading pages are one question, and dead pages are none', async () => {
  const { guard, showMessageBox } = setUp(0)
  const [first, second] = [createFakeWindow(1).window, createFakeWindow(2).window]
  guard.setPending(first, true)
  guard.setPending(second, true)
  expect(await guard.confirmPendingUploads()).toBe(false)
  first.webContents.emit('render-process-gone')
  second.destroy()
  expect(await guard.confirmPendingUploads()).toBe(true)
  expect(showMessageBox.mock.calls.map(([, box]) => box.buttons)).toEqual([['繼續上傳', '離開']])
})

test('an unload outside the leave protocol is held, and repeated after "leave"', async () => {
  const { guard } = setUp(1)
  const { window, state } = createFakeWindow(1)
  guard.setPending(window, true)
  expect(emitPreventable(window.webContents, 'will-prevent-unload')).toBe(false)
  await vi.waitFor(() => expect(state.reloads).toBe(1))
  expect(emitPreventable(window.webContents, 'will-prevent-unload')).toBe(true)
})
