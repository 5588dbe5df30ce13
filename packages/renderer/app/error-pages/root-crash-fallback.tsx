import type { ErrorFallbackProps } from '#renderer/foundation/errors/error-boundary'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import { crashMessage, crashTitle } from '#renderer/messages/root-crash'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { parseEventId } from '#shared/diagnostic-feedback/event-id'
import { ErrorCard, PILL } from './error-card'
import { ErrorFeedbackSlot } from './error-feedback-slot'

/** Shown when rendering fails above the routes. It needs neither the router nor a query. */
export function RootCrashFallback({ eventId, resetError }: ErrorFallbackProps) {
  if (document.documentElement.hasAttribute('data-overlay')) return null
  const id = parseEventId(eventId)
  return (
    <main className="dark flex h-dvh items-center justify-center bg-black p-6 text-foreground">
      <div className="app-drag-region absolute inset-x-0 top-0 h-12" />
      <ErrorCard
        icon={<img src="/assets/images/spaceship.png" alt="" className="size-28" />}
        title={crashTitle()}
        message={crashMessage()}
        action={
          <>
            <Button size="lg" className={`${PILL} bg-white/12 text-white hover:bg-white/20`} onClick={resetError}>
              <InterfaceIconRefresh />
              {uiRetry()}
            </Button>
            <ErrorFeedbackSlot fault={id === null ? undefined : { traceId: id, eventId: id }} />
          </>
        }
      />
    </main>
  )
}
