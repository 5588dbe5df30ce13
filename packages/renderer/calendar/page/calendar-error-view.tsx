import { type ErrorComponentProps, useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { ErrorSurfaceFeedbackButton } from '#renderer/feedback/feedback-entries'
import { isCodeLoadError } from '#renderer/foundation/errors/describe-error'
import { reloadPage } from '#renderer/foundation/errors/reload-page'
import { isReportedError, reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { InterfaceIconCalendar } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/calendar'
import { useLocale } from '#renderer/messages/locale'
import { uiRetry } from '#renderer/messages/ui'
import { WindowDragBand } from '#renderer/shell/header/workspace-header-space'
import { Button } from '#renderer/ui/button'
import { PageEmptyState } from '#renderer/ui/page-empty-state'

export function CalendarErrorView({ error }: ErrorComponentProps) {
  const router = useRouter()
  useLocale()
  useEffect(() => {
    if (!isReportedError(error)) reportRendererError(error, 'calendar')
  }, [error])

  async function goToToday(): Promise<void> {
    await router.navigate({ to: '/calendar', search: {} })
    await router.invalidate()
  }

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <WindowDragBand />
      <PageEmptyState
        className="flex-1 pb-18"
        icon={<InterfaceIconCalendar />}
        title={m.calendarLoadFailedTitle()}
        message={m.calendarLoadFailedMessage()}
        action={
          <>
            <Button variant="outline" onClick={() => void goToToday()}>
              {m.calendarGoToToday()}
            </Button>
            <Button onClick={() => void (isCodeLoadError(error) ? reloadPage() : router.invalidate())}>
              {uiRetry()}
            </Button>
            <ErrorSurfaceFeedbackButton variant="inline-compact" />
          </>
        }
      />
    </div>
  )
}
