import type { CalendarProvider } from '#shared/backend-api/external-calendars'
import { onExternalChange } from './external-push'

interface WaitOptions {
  readonly provider: CalendarProvider
  readonly signal: AbortSignal
  /** The window is seen again: the network may need a moment. */
  onWake(): void
}

/** Waits so long, or until there may be news. Returns the time waited. */
export function waitForChange(ms: number, { provider, signal, onWake }: WaitOptions): Promise<number> {
  const startedAtMs = Date.now()
  return new Promise((resolve) => {
    function end(): void {
      clearTimeout(timer)
      stopListening()
      document.removeEventListener('visibilitychange', onVisibility)
      signal.removeEventListener('abort', end)
      resolve(Date.now() - startedAtMs)
    }
    function onVisibility(): void {
      if (document.visibilityState !== 'visible') return
      onWake()
      end()
    }
    const timer = setTimeout(end, ms)
    const stopListening = onExternalChange((changed) => changed === provider && end())
    document.addEventListener('visibilitychange', onVisibility)
    signal.addEventListener('abort', end)
    if (signal.aborted) end()
  })
}
