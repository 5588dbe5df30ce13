import { type ErrorComponentProps, useRouter } from '@tanstack/react-router'
import { type ReactNode, useEffect } from 'react'
import { ErrorSurfaceFeedbackButton } from '#renderer/feedback/feedback-entries'
import { isCodeLoadError } from '#renderer/foundation/errors/describe-error'
import { reloadPage } from '#renderer/foundation/errors/reload-page'
import { isReportedError, reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { InterfaceIconOffline } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/calendar'
import { useLocale } from '#renderer/messages/locale'
import { WindowDragBand } from '#renderer/shell/header/workspace-header-space'
import { Button } from '#renderer/ui/button'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { RetryButton } from '#renderer/ui/retry-button'

export function CalendarErrorView({ error }: ErrorComponentProps) {
  const router = useRouter()
  useLocale()

  async function goToToday(): Promise<void> {
    await router.navigate({ to: '/calendar', search: {} })
    await router.invalidate()
  }

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <WindowDragBand />
      <CalendarLoadFailure
        error={error}
        onRetry={() => void (isCodeLoadError(error) ? reloadPage() : router.invalidate())}
      >
        <Button variant="outline" onClick={() => void goToToday()}>
          {m.calendarGoToToday()}
        </Button>
      </CalendarLoadFailure>
    </div>
  )
}

interface CalendarLoadFailureProps {
  readonly error: unknown
  onRetry(): void
  /** Another way out. */
  readonly children?: ReactNode
}

/** In place of the events. */
export function CalendarLoadFailure({ error, onRetry, children }: CalendarLoadFailureProps) {
  useEffect(() => {
    if (!isReportedError(error)) reportRendererError(error, 'calendar')
  }, [error])
  return (
    <PageEmptyState
      className="flex-1 pb-18"
      icon={<InterfaceIconOffline />}
      title={m.calendarLoadFailedTitle()}
      message={m.calendarLoadFailedMessage()}
      action={
        <>
          <RetryButton onClick={onRetry} />
          {children}
          <ErrorSurfaceFeedbackButton variant="inline-compact" />
        </>
      }
    />
  )
}
