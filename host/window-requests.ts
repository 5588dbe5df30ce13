import type { WindowOptions } from './window'

/** What a page says of a window that it wants to open. */
export interface WindowRequest {
  url: string
  frameName: string
  features: string
  disposition: 'new-window' | 'foreground-tab'
}

export type WindowDecision = { action: 'deny' } | { action: 'allow'; overrideBrowserWindowOptions?: WindowOptions }

export type WindowOpenHandler = (details: WindowRequest & { referrer: object }) => WindowDecision

export interface ExpectedWindow {
  request: WindowRequest
  decision: WindowDecision
}

/**
 * Decides on the windows that one page opens. A page asks before it opens one, so that a refused window never appears;
 * the browser then announces the window, also one that was opened on another way, and at last it is there.
 */
export class WindowRequests {
  handler: WindowOpenHandler = () => ({ action: 'allow' })
  private readonly agreed: WindowDecision[] = []
  private readonly expected: ExpectedWindow[] = []

  ask(request: WindowRequest): boolean {
    const decision = this.decide(request)
    if (decision.action === 'allow') this.agreed.push(decision)
    return decision.action === 'allow'
  }

  announce(request: WindowRequest): void {
    this.expected.push({ request, decision: this.agreed.shift() ?? this.decide(request) })
  }

  takeNext(): ExpectedWindow | undefined {
    return this.expected.shift()
  }

  private decide(request: WindowRequest): WindowDecision {
    return this.handler({ ...request, referrer: { url: '', policy: 'default' } })
  }
}
