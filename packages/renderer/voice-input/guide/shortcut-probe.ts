import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { ShortcutProbeEvent } from '#shared/ipc/voice-input'

const RETRY_DELAY_MS = 600

export type ProbeBridge = Pick<
  DesktopBridge['voiceInput'],
  'startShortcutProbe' | 'stopShortcutProbe' | 'onShortcutProbeEvent'
>

/** `reset` means that the core stopped the running probe. */
export type ProbeNotification = 'down' | 'up' | 'conflict' | 'reset'

const NOTIFICATIONS = { probe_down: 'down', probe_up: 'up', probe_conflict: 'conflict' } as const

interface ShortcutProbeOptions {
  readonly bridge: ProbeBridge
  /** The window, for its focus and blur events. */
  readonly view: EventTarget
  isListenerReady(): boolean
  notify(notification: ProbeNotification): void
}

/** Keeps one probe running until it is disposed. While a probe runs, a chord is reported and starts no session. */
export function createShortcutProbeTester({ bridge, view, isListenerReady, notify }: ShortcutProbeOptions) {
  const life = new AbortController()
  let probeId: string | null = null
  let isStarting = false
  let isBlurred = false
  let isRestartPending = false
  let isRetryUsed = false
  let retryTimer: ReturnType<typeof setTimeout> | undefined

  function startLater(): void {
    retryTimer = setTimeout(() => void start(), RETRY_DELAY_MS)
  }

  async function start({ force = false } = {}): Promise<void> {
    if (force) isRetryUsed = false
    if (life.signal.aborted || isBlurred || probeId !== null) return
    if (isStarting) {
      isRestartPending ||= force || isListenerReady()
      return
    }
    clearTimeout(retryTimer)
    isStarting = true
    isRestartPending = false
    const reply = await bridge.startShortcutProbe().catch(() => null)
    isStarting = false
    if (life.signal.aborted || reply === null) return
    if (reply.success) {
      probeId = reply.data.probeId
      isRetryUsed = false
    } else if (isRestartPending && !isBlurred) {
      await start()
    } else if (!isRetryUsed && !isBlurred && isListenerReady()) {
      isRetryUsed = true
      startLater()
    }
  }

  function blur(): void {
    isBlurred = true
    clearTimeout(retryTimer)
  }

  function focus(): void {
    isBlurred = false
    void start({ force: true })
  }

  function follow(event: ShortcutProbeEvent): void {
    if (event.type !== 'probe_stopped') {
      // An event may overtake the reply of its own start.
      if (probeId === null ? isStarting : event.probeId === probeId) notify(NOTIFICATIONS[event.type])
      return
    }
    if (event.probeId !== probeId) return
    probeId = null
    notify('reset')
    if (event.reason === 'window_blur') blur()
    else if (event.reason === 'interrupted' && !isBlurred && isListenerReady()) startLater()
  }

  const unsubscribe = bridge.onShortcutProbeEvent(follow)
  view.addEventListener('blur', blur, { signal: life.signal })
  view.addEventListener('focus', focus, { signal: life.signal })
  void start()

  return {
    noteListenerReady: () => void start({ force: true }),
    dispose(): void {
      life.abort()
      clearTimeout(retryTimer)
      unsubscribe()
      // Requests arrive in order, so this also stops a probe whose start is in flight. If it fails, the core ends the
      // probe when the window loses the focus.
      if (isStarting || probeId !== null) bridge.stopShortcutProbe().catch(() => {})
    },
  }
}
