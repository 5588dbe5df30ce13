import { ErrorSurfaceFeedbackButton } from '#renderer/feedback/feedback-entries'
import type { ErrorFallbackProps } from '#renderer/foundation/errors/error-boundary'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import { crashMessage, crashTitle } from '#renderer/messages/root-crash'
import { uiRetry } from '#renderer/messages/ui'
import { parseEventId } from '#shared/diagnostic-feedback/event-id'
import { ErrorCard } from './error-card'

// This file is part of every window's start, so it does without the button primitive and its class merging.
const RETRY_LOOK =
  'flex h-8 items-center gap-1 rounded-full bg-white/12 px-4 text-xs font-medium outline-ring hover:bg-white/20 focus-visible:outline-2'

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
            <button type="button" onClick={resetError} className={RETRY_LOOK}>
              <InterfaceIconRefresh className="size-4" />
              {uiRetry()}
            </button>
            <ErrorSurfaceFeedbackButton
              variant="dark-canvas"
              fault={id === null ? undefined : { traceId: id, eventId: id }}
            />
          </>
        }
      />
    </main>
  )
}
