import { expect, test } from 'vitest'
import { createFakeWindow } from './content-windows/fake-window.fixture'
import { createWindowManager } from './window-manager'

function openMainWindow(loadFailure: string) {
  const { window, state } = createFakeWindow(1)
  const fail = () => Promise.reject(Object.assign(new Error(loadFailure), { code: loadFailure }))
  const manager = createWindowManager({
    baseUrl: 'http://localhost',
    os: 'mac',
    bounds: { resolveSavedWindowBounds: () => null, trackWindowBounds() {} },
    createBrowserWindow: () => Object.assign(window, { loadURL: fail }),
    isQuitting: () => false,
    confirmPendingUploads: async () => true,
    confirmUnanswered: async () => false,
    onMainWindow() {},
  })
  return { opening: manager.createMainWindow(), window, state }
}

test('the main window outlives a reload during its first load, but not a failed load', async () => {
  const reloaded = openMainWindow('ERR_ABORTED')
  expect(await reloaded.opening).toBe(reloaded.window)
  expect(reloaded.state.destroyed).toBe(false)

  const failed = openMainWindow('ERR_CONNECTION_REFUSED')
  await expect(failed.opening).rejects.toThrow('ERR_CONNECTION_REFUSED')
  expect(failed.state.destroyed).toBe(true)
})
