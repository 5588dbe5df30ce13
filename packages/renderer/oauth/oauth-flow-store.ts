import { createExternalStore } from '#renderer/foundation/browser/external-store'
import type { CalendarProvider } from '#shared/backend-api/external-calendars'
import { toHttpUrl } from '#shared/diagnostic-feedback/http-url'
import type { DisposeOptions, OAuthBrowser, OAuthBrowserHandle, OAuthBrowserSignal } from './oauth-browser'

/** What is being connected. */
export type OAuthFlowTarget =
  | { readonly kind: 'app'; readonly provider: string }
  | { readonly kind: 'custom-connector'; readonly connectorId: string }
  | { readonly kind: 'calendar'; readonly provider: CalendarProvider }

export interface OAuthFlowEnd {
  readonly reason: 'connected' | 'failed' | 'dismissed'
  /** What the preparation threw, or the browser when it could not show the page. */
  readonly cause?: unknown
}

export type OAuthFlowState =
  | { readonly phase: 'idle'; readonly target: null }
  | {
      readonly phase: 'preparing'
      readonly target: OAuthFlowTarget | null
      readonly browserKind: OAuthBrowserHandle['kind']
    }
  | {
      readonly phase: 'authorizing'
      readonly target: OAuthFlowTarget | null
      readonly browser: OAuthBrowserHandle
      readonly authUrl: string
    }

interface OAuthPreparation {
  /** Absent when the connection needed no authorisation and is there already. */
  readonly authUrl?: string | null | undefined
  /** Of a connector that the preparation has just created. */
  readonly target?: OAuthFlowTarget
}

export interface OAuthFlowOptions {
  /** Null while the connector does not exist yet. */
  readonly target: OAuthFlowTarget | null
  /** Asks the backend to begin. */
  prepare(): Promise<OAuthPreparation>
  /** Called once. */
  onEnd?(end: OAuthFlowEnd, browserKind: OAuthBrowserHandle['kind']): void
}

interface FlowStoreOptions {
  readonly browser: OAuthBrowser
  /** Asks the backend. */
  isConnected(target: OAuthFlowTarget): Promise<boolean>
}

const IDLE: OAuthFlowState = { phase: 'idle', target: null }

/** The page's one running authorisation. A new one replaces it. */
export function createConnectorOAuthFlowStore({ browser, isConnected }: FlowStoreOptions) {
  const state = createExternalStore<OAuthFlowState>(IDLE)
  let running: { end(end: OAuthFlowEnd, options?: DisposeOptions): void } | null = null

  /** Must be called while the click is handled, since it opens the browser's popup. */
  function start({ target, prepare, onEnd }: OAuthFlowOptions): void {
    running?.end({ reason: 'dismissed' }, { keepPopup: true })
    const handle = browser.openBrowser()
    const subscriptions: (() => void)[] = []
    const flow = { end }
    running = flow
    state.set({ phase: 'preparing', target, browserKind: handle.kind })

    function end(result: OAuthFlowEnd, options?: DisposeOptions): void {
      if (running !== flow) return
      running = null
      for (const unsubscribe of subscriptions) unsubscribe()
      browser.dispose(handle, { clearLease: true, ...options })
      state.set(IDLE)
      onEnd?.(result, handle.kind)
    }

    function onSignal(signal: OAuthBrowserSignal): void {
      if (signal === 'hint') void recheck()
      else if (signal === 'reliable-success') end({ reason: 'connected' })
      // The popup says why, and closes itself when there is nothing to say.
      else end({ reason: 'failed' }, { keepPopup: true })
    }

    async function authorize(): Promise<void> {
      const prepared = await prepare()
      if (running !== flow) return
      if (!prepared.authUrl) {
        end({ reason: 'connected' })
        return
      }
      // It can stem from a stranger's server, and a script address would run as this page.
      const authUrl = toHttpUrl(prepared.authUrl)
      if (authUrl === null) throw new Error('The authorisation address is neither http nor https')
      const shown = await browser.navigate(handle, authUrl)
      if (running === flow) {
        state.set({ phase: 'authorizing', target: prepared.target ?? target, browser: shown, authUrl })
      }
    }

    subscriptions.push(
      browser.listen(handle, onSignal),
      // The window can be closed after the work was done.
      browser.watchClosed(handle, () => void recheck().finally(() => end({ reason: 'dismissed' }))),
    )
    authorize().catch((cause: unknown) => end({ reason: 'failed', cause }))
  }

  async function recheck(): Promise<void> {
    const flow = running
    const { phase, target } = state.get()
    if (flow === null || phase !== 'authorizing' || target === null) return
    // Without an answer the flow goes on, and the next hint asks again.
    if (await isConnected(target).catch(() => false)) flow.end({ reason: 'connected' })
  }

  async function reopen(): Promise<void> {
    const flow = running
    const before = state.get()
    if (before.phase !== 'authorizing') return
    const shown = await browser.reopen(before.browser, before.authUrl)
    const current = state.get()
    if (running === flow && current.phase === 'authorizing') state.set({ ...current, browser: shown })
  }

  const abandon = () => running?.end({ reason: 'dismissed' })

  return {
    getState: state.get,
    subscribe: state.subscribe,
    currentTarget: () => state.get().target,
    start,
    cancel: abandon,
    reopen,
    recheck,
    dispose: abandon,
  }
}
