/*
 * Drives the flow store and its popup browser against a fake window, and calls the result contract
 * and the marker reader directly. Each call of the setup helper starts a flow at once and returns
 * what a test needs to play the provider, the user and the backend. The clock is faked, so the
 * check for a closed popup runs only when a test settles. The stubbed window and the clock are
 * undone after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  buildMcpResultDeepLink,
  isCalendarResultTarget,
  mcpResultReasonMessage,
  parseMcpResultSearch,
} from './mcp-result-contract'
import type { OAuthBrowserHandle } from './oauth-browser'
import { createPopupOAuthBrowser } from './oauth-browser'
import { createConnectorOAuthFlowStore, type OAuthFlowEnd } from './oauth-flow-store'
import { readPopupFlowMarker } from './open-oauth-popup'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * Gives null for a missing key, as the browser's Storage does.
 */
function fakeStorage() {
  const items = new Map<string, string>()
  return {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, text: string) => void items.set(key, text),
    removeItem: (key: string) => void items.delete(key),
  }
}

/** A page that starts a flow for Google's calendar in a popup. */
function setUp({ authUrl = 'https://accounts.example/allow', isBlocked = false } = {}) {
  // Must come before the flow starts, or its interval would run on the real clock.
  vi.useFakeTimers()
  // An EventTarget, because the popup browser listens for messages on window.
  const page = Object.assign(new EventTarget(), {
    outerWidth: 1200,
    outerHeight: 900,
    screen: { width: 1200, height: 900 },
    // Called only when the store starts, by which time the popup below is initialised.
    open: () => (isBlocked ? null : popup),
  })
  const popup = {
    closed: false,
    location: { href: 'about:blank' },
    document: { body: { textContent: '', style: {} } },
    sessionStorage: fakeStorage(),
    // Sets the flag that also stands for a user closing the window, so a test can see whether the
    // flow has disposed of its popup.
    close() {
      this.closed = true
    },
  }
  vi.stubGlobal('window', page)

  const server = { isConnected: false }
  const ends: OAuthFlowEnd[] = []
  const store = createConnectorOAuthFlowStore({
    browser: createPopupOAuthBrowser(() => 'Opening…'),
    // Reads the flag at each call, so a test can change the backend's answer while the flow runs.
    isConnected: async () => server.isConnected,
  })
  store.start({
    target: { kind: 'calendar', provider: 'google' },
    prepare: async () => ({ authUrl }),
    onEnd: (end) => ends.push(end),
  })
  // The start above has already opened the popup, so its marker can be read. A blocked one has no
  // window to read from.
  const flowId = isBlocked ? undefined : readPopupFlowMarker(popup as never)?.id
  // The listener compares the source by identity, so a bare {} passes for a stranger's window.
  function receive(result: object, source: unknown = popup): void {
    const data = { type: 'tessaloom:mcp-oauth-result', result }
    page.dispatchEvent(Object.assign(new Event('message'), { source, data }))
  }
  // One second covers two rounds of the 500 ms check for a closed popup, and the async form lets
  // pending promises run as well.
  return { store, popup, server, ends, flowId, receive, settle: () => vi.advanceTimersByTimeAsync(1000) }
}

test('only a message from the popup itself with the id of its flow ends the flow', async () => {
  const { popup, ends, flowId, receive, settle } = setUp()
  await settle()
  expect(popup.location.href).toBe('https://accounts.example/allow')

  // In turn: the right id from the wrong window, a foreign id, no id, and a status outside the
  // schema. The second and third become hints, to which the backend answers no; the other two are
  // ignored.
  receive({ status: 'success', popupFlowId: flowId }, {})
  receive({ status: 'success', popupFlowId: 'another' })
  receive({ status: 'success' })
  receive({ status: 'done', popupFlowId: flowId })
  await settle()
  expect([ends, popup.closed]).toEqual([[], false])

  receive({ status: 'success', popupFlowId: flowId })
  // Comes after the flow has ended and removed its listener, so no second end is recorded.
  receive({ status: 'fail', popupFlowId: flowId })
  expect([ends, popup.closed]).toEqual([[{ reason: 'connected' }], true])
})

test('after a hint or a closed popup, the backend decides', async () => {
  const hinted = setUp()
  await hinted.settle()
  hinted.server.isConnected = true
  // Without an id even a failure is only a hint, and the backend's yes outweighs it.
  hinted.receive({ status: 'fail' })
  await hinted.settle()
  expect(hinted.ends).toEqual([{ reason: 'connected' }])

  const closed = setUp()
  await closed.settle()
  // The next check sees the flag and asks the backend, which says no; then the flow ends as
  // dismissed.
  closed.popup.closed = true
  await closed.settle()
  expect(closed.ends).toEqual([{ reason: 'dismissed' }])
})

test('an address that is no web page is never opened or offered', async () => {
  // Blocked or not, the address is tested before navigation, so it reaches neither the popup nor
  // the state from which the banner takes its link.
  for (const isBlocked of [false, true]) {
    const { store, popup, ends, settle } = setUp({ authUrl: 'javascript:alert(1)', isBlocked })
    await settle()
    expect(ends).toMatchObject([{ reason: 'failed', cause: expect.any(Error) }])
    expect([store.getState().phase, popup.location.href]).toEqual(['idle', 'about:blank'])
  }
})

test('a popup that was closed before the address came ends the flow; a blocked one leaves a link', async () => {
  const closed = setUp()
  // Set before the preparation has resolved, so navigate throws on the closed window. The flow
  // must still report a single end.
  closed.popup.closed = true
  await closed.settle()
  expect(closed.ends).toHaveLength(1)

  // The popup browser returns a blocked handle unchanged from navigate, so the flow reaches the
  // authorizing phase and keeps the address.
  const blocked = setUp({ isBlocked: true })
  await blocked.settle()
  const browser: OAuthBrowserHandle = { kind: 'blocked' }
  expect(blocked.store.getState()).toMatchObject({ browser, authUrl: 'https://accounts.example/allow' })
})

test('a popup marker serves for ten minutes and for its own provider', () => {
  vi.useFakeTimers()
  const sessionStorage = fakeStorage()
  const popup = { sessionStorage } as never
  // The faked clock stands still between the calls, so the ages are exact to the millisecond.
  const mark = (ageMs: number, provider?: string) =>
    sessionStorage.setItem(
      'tessaloom:mcp-oauth-popup',
      JSON.stringify({ id: 'flow', markedAt: Date.now() - ageMs, provider }),
    )
  // One millisecond below the limit still counts, and a marker without a provider serves for
  // outlook. At exactly 600_000 ms it has expired.
  mark(599_999)
  expect(readPopupFlowMarker(popup, 'outlook')?.id).toBe('flow')
  mark(600_000)
  expect(readPopupFlowMarker(popup)).toBeNull()
  mark(0, 'google')
  expect(readPopupFlowMarker(popup, 'outlook')).toBeNull()
})

test('the result page understands what the provider sends back', () => {
  expect(parseMcpResultSearch({ status: 'success', provider: 'outlook', target: 'settings' })).toEqual({
    status: 'success',
    provider: 'outlook',
    target: undefined,
  })
  expect(parseMcpResultSearch({ status: 'done' })).toEqual({ status: 'fail', reason: 'unknown' })
  // The last case has a calendar's provider, but its target decides.
  expect(
    [{ provider: 'outlook' }, { provider: 'notes' }, { target: 'connectors', provider: 'google' } as const].map(
      isCalendarResultTarget,
    ),
  ).toEqual([true, false, false])
  expect(['google_access_denied', 'denied'].map(mcpResultReasonMessage)).toEqual([
    'Authorization was cancelled.',
    'Something went wrong during authorization. Please try again.',
  ])
  expect([
    buildMcpResultDeepLink('success', 'cn', 'calendar_account'),
    buildMcpResultDeepLink('fail', 'us', 'calendar'),
  ]).toEqual([
    'tessaloom://app/mcp/result?status=success',
    'tessaloom-global://app/mcp/result?status=fail&target=calendar',
  ])
})
