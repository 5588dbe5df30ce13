import { EventEmitter } from 'node:events'
import type { WebContents, WindowOpenHandlerResponse } from 'electron'
import { expect, test, vi } from 'vitest'
import { installNavigationPolicy } from './navigation-policy'

const SIGN_IN = 'https://one.sign-in.tessaloom.invalid/__/auth/handler'
const INSECURE_SIGN_IN = SIGN_IN.replace('https:', 'http:')
const CALLBACK = 'tessaloom-global://app/mcp/result?status=fail'

function setUp() {
  const went: string[] = []
  const options = {
    baseUrl: 'tessaloom-global://app',
    ownPagePreferences: { preload: 'bridge.js' },
    resolveRoute: (url: string) => (url === CALLBACK ? '/connectors' : null),
    onRoute: (route: string) => went.push(`route ${route}`),
    openExternal: (url: string) => went.push(`outside ${url}`),
    onOwnWindow: () => went.push('own window'),
  }
  const createPage = () => {
    let decide: (details: { url: string }) => WindowOpenHandlerResponse = () => ({ action: 'allow' })
    const page = Object.assign(new EventEmitter(), {
      mainFrame: { frames: [] as { origin: string }[] },
      setWindowOpenHandler: (handler: typeof decide) => {
        decide = handler
      },
    })
    const open = (url: string) => {
      const decision = decide({ url })
      if (decision.action === 'deny') return 'deny'
      return decision.overrideBrowserWindowOptions?.webPreferences?.preload ?? 'no bridge'
    }
    const navigate = (url: string) => {
      const preventDefault = vi.fn()
      page.emit('will-navigate', { url, isMainFrame: true, preventDefault })
      return preventDefault.mock.calls.length === 0 ? 'stays' : 'leaves'
    }
    return { page, open, navigate }
  }
  const opener = createPage()
  installNavigationPolicy(opener.page as unknown as WebContents, options)
  const openChild = (url: string) => {
    const child = createPage()
    opener.page.emit('did-create-window', { webContents: child.page }, { url })
    return child
  }
  return { ...opener, openChild, went }
}

test.each([
  ['tessaloom-global://app/note/1', 'bridge.js', 'stays', []],
  ['about:blank', 'no bridge', 'leaves', ['outside about:blank']],
  [SIGN_IN, 'no bridge', 'leaves', [`outside ${SIGN_IN}`]],
  [INSECURE_SIGN_IN, 'deny', 'leaves', [`outside ${INSECURE_SIGN_IN}`, `outside ${INSECURE_SIGN_IN}`]],
  ['https://example.com/', 'deny', 'leaves', ['outside https://example.com/', 'outside https://example.com/']],
  [CALLBACK, 'deny', 'leaves', ['route /connectors', 'route /connectors']],
])('%s in a new window: %s; in the same one the page %s', (url, opened, navigated, expected) => {
  const { open, navigate, went } = setUp()
  expect([open(url), navigate(url)]).toEqual([opened, navigated])
  expect(went).toEqual(expected)
})

test('a blank window cannot navigate away, while a sign-in window can go on to its provider', () => {
  const { openChild, went } = setUp()
  expect(openChild('about:blank').navigate('https://example.com/')).toBe('leaves')
  const signIn = openChild(SIGN_IN)
  expect(signIn.navigate('https://provider.example.com/')).toBe('stays')
  expect(signIn.open('https://example.com/help')).toBe('deny')
  expect(went).toEqual(['outside https://example.com/', 'outside https://example.com/help'])
})

test('an embedded foreign document reaches no window or route of ours, and its loop opens one tab', () => {
  const { page, open, went } = setUp()
  page.mainFrame.frames.push({ origin: 'null' })
  const now = vi.spyOn(performance, 'now').mockReturnValue(0)
  const urls = ['tessaloom-global://app/note/1', CALLBACK, 'about:blank', 'mailto:a@b.example', SIGN_IN, SIGN_IN]
  expect(new Set(urls.map(open))).toEqual(new Set(['deny']))
  now.mockReturnValue(5000)
  open('https://example.com/')
  now.mockRestore()
  expect(went).toEqual([`outside ${SIGN_IN}`, 'outside https://example.com/'])
})
