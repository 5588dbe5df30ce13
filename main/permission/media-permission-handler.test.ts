/*
 * Runs the media permission handler against a fake session that captures the two callbacks it
 * installs. The tests then call these in the browser's place: `ask` wraps the answer callback in a
 * promise, and `check` returns its result at once. What the system grants comes from a table by
 * permission, and the `refresh` mock records which permissions were read again.
 */
import type { Session, WebContents } from 'electron'
import { expect, test, vi } from 'vitest'
import type { PermissionKey } from '#shared/permission-domain/registry'
import { installMediaPermissionHandler } from './media-permission-handler'

type RequestHandler = NonNullable<Parameters<Session['setPermissionRequestHandler']>[0]>
type CheckHandler = NonNullable<Parameters<Session['setPermissionCheckHandler']>[0]>

/**
 * The two pages differ by identity alone. `mainFrame` is there because the handler passes it on to
 * `isTrusted`.
 */
const ownPage = { mainFrame: {} } as WebContents
const embeddedFile = { mainFrame: {} } as WebContents

function setUp(grants: Partial<Record<PermissionKey, boolean>>) {
  let onRequest: RequestHandler = () => {}
  // Starts as a yes, so the origins expected to be refused would fail the test if no check handler
  // were installed.
  let onCheck: CheckHandler = () => true
  const refresh = vi.fn()
  installMediaPermissionHandler({
    session: {
      setPermissionRequestHandler: (handler) => {
        onRequest = handler ?? onRequest
      },
      setPermissionCheckHandler: (handler) => {
        onCheck = handler ?? onCheck
      },
    },
    senders: { isTrusted: ({ sender }) => sender === ownPage },
    pageOrigins: ['http://localhost', 'tessaloom-global://app'],
    log: { info: vi.fn(), warn: vi.fn(), error: vi.fn() },
    async request(key) {
      const granted = grants[key]
      // A permission left out of the table rejects the request, which leads into the handler's
      // error path.
      if (granted === undefined) throw new Error('The system does not answer')
      return { kind: 'settled', granted }
    },
    refresh,
  })
  /** @param frameOrigin of a frame in the page that asks, instead of the page itself */
  const ask = (page: WebContents, mediaTypes: ('audio' | 'video')[], frameOrigin?: string) =>
    new Promise((resolve) => {
      // With a frame origin the request comes from a subframe at a blank URL, so `securityOrigin`
      // alone decides whether the frame counts as ours.
      const isMainFrame = frameOrigin === undefined
      const requestingUrl = isMainFrame ? 'http://localhost/' : 'about:blank'
      const securityOrigin = frameOrigin ?? 'http://localhost/'
      onRequest(page, 'media', resolve, { requestingUrl, isMainFrame, securityOrigin, mediaTypes })
    })
  const check = (origin: string) => onCheck(null, 'media', origin, { isMainFrame: false })
  return { ask, check, refresh }
}

test('our page gets what the system grants, and each requested device is read again', async () => {
  const { ask, refresh } = setUp({ microphone: true, camera: false })
  expect(await ask(ownPage, ['audio'])).toBe(true)
  refresh.mockClear()
  expect(await ask(ownPage, ['video', 'audio'])).toBe(false)
  // The order is that of `PERMISSION_KEYS` and not of the request, which named video first. The
  // camera's refusal makes the whole answer false although the microphone is granted.
  expect(refresh.mock.calls).toEqual([['microphone'], ['camera']])
  expect(await ask(ownPage, ['audio'], 'http://localhost/')).toBe(true)
})

test('other pages and frames are refused without asking the system', async () => {
  const { ask, check, refresh } = setUp({ microphone: true })
  expect(await ask(embeddedFile, ['audio'])).toBe(false)
  expect(await ask(ownPage, ['audio'], 'https://example.com/')).toBe(false)
  expect(await ask(ownPage, ['audio'], '')).toBe(false)
  expect(refresh).not.toHaveBeenCalled()
  expect(['http://localhost/', 'tessaloom-global://app/', 'https://example.com/', ''].map(check)).toEqual([
    true,
    true,
    false,
    false,
  ])
})

test('after an internal error the system decides', async () => {
  // With an empty table `request` throws, and the handler answers true.
  expect(await setUp({}).ask(ownPage, ['audio'])).toBe(true)
})
