import type { HandlerDetails, WindowOpenHandlerResponse } from 'electron'
import type { WindowOptions } from '../windows/window'

/** A page's request to open a window. */
export type WindowRequest = Pick<HandlerDetails, 'url' | 'frameName' | 'features' | 'disposition'>

export type WindowOpenHandler = (details: HandlerDetails) => WindowOpenHandlerResponse

export interface ExpectedWindow {
  request: WindowRequest
  decision: WindowOpenHandlerResponse
}

const FEATURE_OPTIONS: Record<string, 'width' | 'height' | 'x' | 'y'> = {
  width: 'width',
  height: 'height',
  left: 'x',
  top: 'y',
}

/** Reads the bounds from a features string: "width=300,left=20". */
export function readFeatures(features: string): WindowOptions {
  const named = [...features.matchAll(/(width|height|left|top)=(\d+)/g)]
  return Object.fromEntries(named.map(([, name = '', value]) => [FEATURE_OPTIONS[name], Number(value)]))
}

/**
 * Decides on the windows that one page opens. The page asks first, so a denied window never appears. The browser then
 * announces the window, including one opened without asking, and finally creates it.
 */
export class WindowRequests {
  handler: WindowOpenHandler = () => ({ action: 'allow' })
  private readonly agreed: WindowOpenHandlerResponse[] = []
  private readonly expected: ExpectedWindow[] = []

  ask(request: WindowRequest): boolean {
    const decision = this.decide(request)
    if (decision.action === 'allow') this.agreed.push(decision)
    return decision.action === 'allow'
  }

  announce(request: WindowRequest): void {
    this.expected.push({ request, decision: this.agreed.shift() ?? this.decide(request) })
  }

  /** The handler learns of the window, but a frame in another process never gets one. */
  announceFromFrame(url: string): void {
    this.decide({ url, frameName: '', features: '', disposition: 'foreground-tab' })
  }

  takeNext(): ExpectedWindow | undefined {
    return this.expected.shift()
  }

  private decide(request: WindowRequest): WindowOpenHandlerResponse {
    return this.handler({ ...request, referrer: { url: '', policy: 'default' } })
  }
}
