import { EventEmitter } from 'node:events'
import { expect, test } from 'vitest'
import { createSenderPolicy } from './trusted-sender'

const OWN_PAGE = 'tessaloom-global://app/note'

function createWindow(url: string) {
  return Object.assign(new EventEmitter(), { webContents: { mainFrame: { url } } })
}

test.each([
  { sender: 'the main frame of our page', isTrusted: true },
  { sender: 'a subframe on our origin', isSubframe: true, isTrusted: false },
  { sender: 'our window on a foreign page', url: 'https://foreign.example/', isTrusted: false },
  { sender: 'our window on a page without an origin', url: 'about:blank', isTrusted: false },
  { sender: 'a window that we did not create', isRegistered: false, isTrusted: false },
  { sender: 'a closed window', isClosed: true, isTrusted: false },
])('trusts $sender: $isTrusted', ({ url = OWN_PAGE, isSubframe, isRegistered = true, isClosed, isTrusted }) => {
  const policy = createSenderPolicy({ pageOrigins: ['tessaloom-global://app', ''] })
  const window = createWindow(url)
  if (isRegistered) policy.register(window as never)
  if (isClosed) window.emit('closed')
  const senderFrame = isSubframe ? { url } : window.webContents.mainFrame
  expect(policy.isTrusted({ sender: window.webContents, senderFrame } as never)).toBe(isTrusted)
})
