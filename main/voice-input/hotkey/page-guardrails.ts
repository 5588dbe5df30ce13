import type { BrowserWindow, WebContents } from 'electron'
import { createDisposables, type Off } from '#shared/state/disposables'
import type { VoiceInputShortcutCaptureCancelReason } from '#shared/voice-input-domain/key-listener-vocabulary'

/** An event emitter, such as the application or its power monitor. */
export type EventSource = Pick<NodeJS.EventEmitter, 'on' | 'removeListener'>

export function listen<Args extends unknown[]>(
  source: EventSource,
  name: string,
  listener: (...args: Args) => void,
): Off {
  // Only Electron knows the arguments of each event.
  const handler = listener as () => void
  source.on(name, handler)
  return () => source.removeListener(name, handler)
}

type GuardrailReason = Extract<
  VoiceInputShortcutCaptureCancelReason,
  'external' | 'renderer_gone' | 'window_blur' | 'window_closed' | 'app_blur'
>

export interface GuardrailOptions {
  readonly owner: WebContents | undefined
  readonly signal?: AbortSignal
  readonly appEvents?: EventSource
  resolveOwnerWindow?(page: WebContents): BrowserWindow | undefined
  cancel(reason: GuardrailReason): void
}

/** Calls `cancel` once the user has turned away from the page that listens for keys, or the page is gone. */
export function attachOwnerWindowGuardrails(options: GuardrailOptions): Off {
  const { owner, signal, appEvents, cancel } = options
  const owned = createDisposables()
  const findWindow = () => (owner && !owner.isDestroyed() ? options.resolveOwnerWindow?.(owner) : undefined)
  const window = findWindow()

  function watch(source: EventSource, name: string, reason: GuardrailReason): void {
    owned.add(listen(source, name, () => cancel(reason)))
  }

  if (signal) {
    const abort = () => cancel('external')
    signal.addEventListener('abort', abort, { once: true })
    owned.add(() => signal.removeEventListener('abort', abort))
  }
  if (owner) {
    watch(owner, 'destroyed', 'renderer_gone')
    watch(owner, 'render-process-gone', 'renderer_gone')
    watch(owner, 'blur', 'window_blur')
  }
  if (window && !window.isDestroyed()) {
    watch(window, 'blur', 'window_blur')
    watch(window, 'close', 'window_closed')
  }
  if (appEvents) {
    const handleBlur = (_: unknown, blurred?: BrowserWindow) => {
      if (!blurred || blurred === (window ?? findWindow())) cancel('app_blur')
    }
    owned.add(listen(appEvents, 'browser-window-blur', handleBlur))
    watch(appEvents, 'did-resign-active', 'app_blur')
  }
  return owned.dispose
}
