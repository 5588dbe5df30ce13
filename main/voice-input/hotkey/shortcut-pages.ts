import type { BrowserWindow, WebContents } from 'electron'
import type { ShortcutCaptureEvent, ShortcutProbeEvent } from '#shared/ipc/voice-input'
import type { Off } from '#shared/state/disposables'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import type { HotkeyCoordinatorEvent } from './hotkey-coordinator-state'
import { attachOwnerWindowGuardrails, type EventSource } from './page-guardrails'
import type { ShortcutCaptureError } from './shortcut-capture-error'

export interface CaptureRequest {
  readonly kind: 'capture'
  readonly owner: WebContents | undefined
  readonly signal: AbortSignal | undefined
  resolve(shortcut: VoiceInputActivationShortcut): void
  reject(error: ShortcutCaptureError): void
}

export interface ProbeRequest {
  readonly kind: 'probe'
  readonly owner: WebContents | undefined
  accept(probeId: string): void
  reject(error: ShortcutCaptureError): void
}

export interface ShortcutPagesOptions {
  readonly appEvents?: EventSource
  resolveOwnerWindow?(page: WebContents): BrowserWindow | undefined
  sendCaptureEvent(page: WebContents, event: ShortcutCaptureEvent): void
  sendProbeEvent(page: WebContents, event: ShortcutProbeEvent): void
  dispatch(event: HotkeyCoordinatorEvent): void
}

export interface ShortcutPages {
  isCaptureOwnerDestroyed(): boolean
  attachCapture(request: CaptureRequest, publicCaptureId: string): void
  /** The page keeps receiving events until its request is settled. */
  detachCapture(): void
  sendCaptureEvent(event: ShortcutCaptureEvent): void
  settleCapture(publicCaptureId: string, settle: (request: CaptureRequest) => void): void
  attachProbe(request: ProbeRequest, probeId: string): void
  detachProbe(): void
  sendProbeEvent(event: ShortcutProbeEvent): void
}

/** Knows the pages that capture or try a chord: one of each at most. */
export function createShortcutPages(options: ShortcutPagesOptions): ShortcutPages {
  const { appEvents, resolveOwnerWindow, dispatch } = options
  let capture: { readonly request: CaptureRequest; readonly publicCaptureId: string; readonly detach: Off } | null =
    null
  let probe: { readonly owner: WebContents | undefined; readonly detach: Off } | null = null

  function tell<Event>(
    page: WebContents | undefined,
    send: (page: WebContents, event: Event) => void,
    event: Event,
  ): void {
    if (page && !page.isDestroyed()) send(page, event)
  }

  return {
    isCaptureOwnerDestroyed: () => capture?.request.owner?.isDestroyed() ?? false,
    attachCapture(request, publicCaptureId) {
      const { owner, signal } = request
      const detach = attachOwnerWindowGuardrails({
        owner,
        signal,
        appEvents,
        resolveOwnerWindow,
        cancel: (reason) => dispatch({ type: 'CAPTURE_CANCEL', publicCaptureId, reason, syncPolicy: true }),
      })
      capture = { request, publicCaptureId, detach }
    },
    detachCapture: () => capture?.detach(),
    sendCaptureEvent: (event) => tell(capture?.request.owner, options.sendCaptureEvent, event),
    settleCapture(publicCaptureId, settle) {
      if (capture?.publicCaptureId !== publicCaptureId) return
      const { request } = capture
      capture = null
      settle(request)
    },

    attachProbe({ owner, accept }, probeId) {
      const detach = attachOwnerWindowGuardrails({
        owner,
        appEvents,
        resolveOwnerWindow,
        cancel(cause) {
          const reason = cause === 'window_blur' || cause === 'app_blur' ? 'window_blur' : 'stopped'
          dispatch({ type: 'PROBE_STOP', probeId, reason, syncPolicy: true })
        },
      })
      probe = { owner, detach }
      accept(probeId)
    },
    detachProbe() {
      const ended = probe
      probe = null
      ended?.detach()
    },
    sendProbeEvent: (event) => tell(probe?.owner, options.sendProbeEvent, event),
  }
}
