interface WakeLockOptions {
  readonly requestWakeLock?: () => Promise<WakeLockSentinel | undefined>
  readonly isVisible?: () => boolean
}

export interface ScreenWakeLock {
  setPreventSleep(on: boolean): void
  dispose(): void
}

/**
 * Keeps the screen on while it is wanted. The browser takes the lock away whenever the page is hidden, so it is
 * requested again when the page returns.
 */
export function createScreenWakeLock({
  requestWakeLock = async () => navigator.wakeLock?.request('screen'),
  isVisible = () => document.visibilityState !== 'hidden',
}: WakeLockOptions = {}): ScreenWakeLock {
  let isWanted = false
  let held: WakeLockSentinel | undefined
  /** The current request; an answer to an older one is given back. */
  let pending: symbol | undefined

  function letGo(lock: WakeLockSentinel | undefined): void {
    if (lock !== undefined && !lock.released) lock.release().catch(() => {})
  }

  async function acquire(): Promise<void> {
    if (held?.released) held = undefined
    if (!isWanted || !isVisible() || held !== undefined || pending !== undefined) return
    const request = Symbol('wake lock')
    pending = request
    let lock: WakeLockSentinel | undefined
    try {
      lock = await requestWakeLock()
    } catch {
      // Refused, as with a low battery: the next return to the page tries again.
    }
    const isCurrent = pending === request
    if (isCurrent) pending = undefined
    if (isCurrent && isWanted && isVisible()) held = lock
    else letGo(lock)
  }

  function release(): void {
    pending = undefined
    letGo(held)
    held = undefined
  }

  const onVisibilityChange = () => void acquire()

  function setPreventSleep(on: boolean): void {
    isWanted = on
    if (on) {
      document.addEventListener('visibilitychange', onVisibilityChange)
      void acquire()
    } else {
      document.removeEventListener('visibilitychange', onVisibilityChange)
      release()
    }
  }

  return { setPreventSleep, dispose: () => setPreventSleep(false) }
}
