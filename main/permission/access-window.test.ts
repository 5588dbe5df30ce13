/*
 * Exercises the permission window against a fake Electron window that writes loads, resizes and
 * shows to one log, together with the exits that are reported. `takeHappened` empties that log, so
 * each check sees only what is new since the last one. The load can be made to fail with a given
 * code, which separates a page that cannot be reached from a load that was replaced.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { expect, test } from 'vitest'
import { createPermissionAccessWindow } from './access-window'

/**
 * Promise callbacks run before the next immediate, so the outcome of the fake load has been
 * handled by then.
 */
const afterLoading = () => new Promise((resolve) => setImmediate(resolve))

function setUp(loadError?: string) {
  const happened: string[] = []

  class FakeWindow extends EventEmitter {
    readonly webContents = Object.assign(new EventEmitter(), { setWindowOpenHandler: () => {} })
    isGone = false
    async loadURL(url: string) {
      happened.push(`load ${url}`)
      if (loadError !== undefined) throw Object.assign(new Error(loadError), { code: loadError })
    }
    isDestroyed = () => this.isGone
    /**
     * Destroying also emits 'closed', the event through which the code under test learns that a
     * window is gone.
     */
    destroy = () => this.close()
    close() {
      this.isGone = true
      this.emit('closed')
    }
    show = () => happened.push('show')
    focus = () => {}
    setContentSize = (width: number, height: number) => happened.push(`size ${width} × ${height}`)
    setWindowButtonPosition = () => {}
  }

  const windows: FakeWindow[] = []
  const access = createPermissionAccessWindow({
    baseUrl: 'http://localhost',
    bridgePath: 'bridge.js',
    platform: { os: 'mac', nativeOs: 'mac', osVersion: '15.0', isPackaged: false },
    senders: { register: () => {} },
    createWindow({ width, height }) {
      happened.push(`window ${width} × ${height}`)
      const window = new FakeWindow()
      windows.push(window)
      return window as unknown as BrowserWindow
    },
    activateApp: () => {},
    watchWindow: () => {},
    onExit: ({ context, kind }) => happened.push(`${context} ${kind}`),
  })
  const takeHappened = () => happened.splice(0)
  return { access, windows, takeHappened }
}

test('one window switches between contexts, and each run ends once', async () => {
  const { access, windows, takeHappened } = setUp()
  access.open('voice-keyboard')
  await afterLoading()
  expect(takeHappened()).toEqual([
    'window 880 × 620',
    'load http://localhost/permission-access?context=voice-keyboard',
    'show',
  ])
  // Asking for practice reloads the page of the same run. The plain request after it neither
  // reloads nor leaves practice, and only shows the window.
  access.open('voice-keyboard', { practice: true })
  access.open('voice-keyboard')
  expect(takeHappened()).toEqual([
    'load http://localhost/permission-access?context=voice-keyboard&practice=1',
    'show',
    'show',
  ])
  access.open('recording')
  expect(takeHappened()).toEqual([
    'voice-keyboard dismissed',
    'size 738 × 720',
    'load http://localhost/permission-access?context=recording',
    'show',
  ])
  // The recording run is still open, so an offer for another context is ignored.
  access.offer('voice-keyboard')
  expect(takeHappened()).toEqual([])
  // The run is over before the window closes, so neither the 'closed' event nor the two calls
  // below report a second exit.
  access.finish()
  access.finish()
  access.dismiss()
  expect(takeHappened()).toEqual(['recording completed'])
  expect(windows).toHaveLength(1)

  access.open('recording')
  // Closes the second window directly, as a user would, without `finish` or `dismiss`.
  windows[1]?.close()
  expect(takeHappened()).toContain('recording dismissed')
})

test('a page that cannot be loaded ends the run, so that the next request opens a new window', async () => {
  const { access, windows, takeHappened } = setUp('ERR_CONNECTION_REFUSED')
  access.open('recording')
  // The failed load destroys the window, and its 'closed' event then ends the run.
  await afterLoading()
  expect(takeHappened().slice(-1)).toEqual(['recording dismissed'])
  access.open('recording')
  expect(windows).toHaveLength(2)
})

test('a load that is replaced by another does not end the run', async () => {
  const { access, takeHappened } = setUp('ERR_ABORTED')
  access.open('recording')
  await afterLoading()
  // An aborted load means that another took its place, so the window has to stay.
  expect(takeHappened()).not.toContain('recording dismissed')
})
