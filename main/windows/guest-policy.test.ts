import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { installGuestPolicy } from './guest-policy'

function isPrevented(emitter: EventEmitter, name: string, url: string, ...args: unknown[]): boolean {
  const event = { url, preventDefault: vi.fn() }
  emitter.emit(name, event, ...args)
  return event.preventDefault.mock.calls.length > 0
}

test.each([
  ['https://files.example/page.html', true],
  ['file:///etc/passwd', false],
  ['data:text/html,x', false],
  ['tessaloom-global://app/', false],
  ['', false],
])('a guest may show and go to "%s": %s', (src, isAllowed) => {
  const page = new EventEmitter()
  installGuestPolicy(page as never, () => {})
  const preferences = { preload: '/bridge.js', webSecurity: false, partition: 'persist:x', enableBlinkFeatures: 'X' }
  expect(isPrevented(page, 'will-attach-webview', '', preferences, { src })).toBe(!isAllowed)
  expect(preferences).toMatchObject({
    webSecurity: true,
    disableDialogs: true,
    partition: 'guest',
    enableBlinkFeatures: '',
  })
  expect(preferences).not.toHaveProperty('preload')

  const session = { setPermissionRequestHandler() {}, setPermissionCheckHandler() {} }
  const guest = Object.assign(new EventEmitter(), { session, setWindowOpenHandler() {} })
  page.emit('did-attach-webview', {}, guest)
  expect(isPrevented(guest, 'will-navigate', src)).toBe(!isAllowed)
  expect(isPrevented(guest, 'will-redirect', src)).toBe(!isAllowed)
})
