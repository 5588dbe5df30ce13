/*
 * Runs the loopback against its real HTTP server, with `fetch` in the role of the browser. `setUp`
 * records the pages that would be opened, and `flowAt` takes the port and state from such a page
 * to reach the server. The tests cover refused requests, a completed sign-in and a sign-in that is
 * replaced by a newer one.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { IpcCancelledError } from '#main/ipc/ipc-error'
import { createOAuthLoopback } from './oauth-loopback'

const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() }

function setUp() {
  const opened: URL[] = []
  const loopback = createOAuthLoopback({
    webOrigin: 'https://web.example.com',
    cellId: 'us-prod',
    log,
    getLocale: () => 'de',
    openExternal: async (url) => {
      opened.push(new URL(url))
    },
  })
  // Lets `afterEach` end a flow that a failed test left pending, which would otherwise keep its
  // server open.
  cleanUp = loopback.cancel
  const flowAt = async (index: number) => {
    // The browser is opened only after the server listens, so this retries until the page with
    // that index exists.
    const page = await vi.waitFor(() => opened[index] ?? Promise.reject(new Error('the browser was not opened yet')))
    const origin = `http://127.0.0.1:${page.searchParams.get('port')}`
    const state = page.searchParams.get('state') ?? ''
    const submit = (body: object | string) =>
      fetch(`${origin}/submit`, { method: 'POST', body: typeof body === 'string' ? body : JSON.stringify(body) })
    return { page, origin, state, submit }
  }
  return { loopback, flowAt }
}

let cleanUp = () => {}
afterEach(() => cleanUp())

test('the token arrives through the landing page, even after invalid requests', async () => {
  const { loopback, flowAt } = setUp()
  const result = loopback.begin('google')
  const { page, origin, state, submit } = await flowAt(0)
  expect(`${page.origin}${page.pathname}?${[...page.searchParams.keys()]}`).toBe(
    'https://web.example.com/auth/desktopOAuth?provider,port,state',
  )

  // None of the following refusals ends the flow. The forged state has 43 characters, the length
  // of 32 bytes in base64url, so it passes the length check and fails on its content. The last
  // body is one byte over the limit of 16384, and its connection is cut without an answer.
  const statusOf = async (response: Promise<Response>) => (await response).status
  expect(await statusOf(fetch(`${origin}/done`))).toBe(404)
  expect(await statusOf(fetch(`${origin}/other?state=${state}`))).toBe(404)
  expect(await statusOf(submit({ identityToken: 'forged', state: 'x'.repeat(43) }))).toBe(404)
  expect(await statusOf(submit({ identityToken: ' ', state }))).toBe(400)
  await expect(submit('x'.repeat(16 * 1024 + 1))).rejects.toThrow()

  const landing = await fetch(`${origin}/done/?state=${state}`)
  expect(landing.headers.get('cache-control')).toBe('no-store')
  const html = await landing.text()
  expect(html).toContain(state)
  expect(html).toContain('Du bist angemeldet')

  expect(await statusOf(submit({ identityToken: ' real ', state }))).toBe(204)
  expect(await result).toEqual({ identityToken: 'real' })
  // The flow closed its server when it accepted the token.
  await expect(submit({ identityToken: 'late', state })).rejects.toThrow()
})

test.each(['at once', 'after the browser opened'])('a new sign-in ends the one before it: %s', async (moment) => {
  const { loopback, flowAt } = setUp()
  const first = loopback.begin('apple')
  // Attached before the second `begin`, which rejects the first promise, so that the rejection is
  // never unhandled.
  const cancelled = expect(first).rejects.toBeInstanceOf(IpcCancelledError)
  const isOpen = moment === 'after the browser opened'
  if (isOpen) await flowAt(0)
  const second = loopback.begin('microsoft')
  await cancelled
  // Replaced at once, the first flow never opens a page, so the second one's page has index 0.
  const { page, state, submit } = await flowAt(isOpen ? 1 : 0)
  expect(page.searchParams.get('provider')).toBe('microsoft')
  await submit({ identityToken: 'second', state })
  expect(await second).toEqual({ identityToken: 'second' })
})
