import { type ErrorComponentProps, useRouter } from '@tanstack/react-router'
import { toApiErrorCopy } from '#renderer/foundation/errors/api-error-copy'
import { StatusIconWarning } from '#renderer/icons/status-icons'
import { useLocale } from '#renderer/messages/locale'
import { requestFailed } from '#renderer/messages/request-errors'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { PageEmptyState } from '#renderer/ui/page-empty-state'

/** Stands in for a screen that could not be loaded or drawn. An overlay window stays empty: others work beneath it. */
export function RouteFailure({ error }: ErrorComponentProps) {
  const router = useRouter()
  useLocale()
  if (document.documentElement.hasAttribute('data-overlay')) return null
  return (
    <main className="flex h-dvh min-h-0 flex-col bg-background text-foreground">
      <div className="app-drag-region h-12 shrink-0" />
      <PageEmptyState
        icon={<StatusIconWarning />}
        title={toApiErrorCopy(error)?.message ?? requestFailed()}
        action={<Button onClick={() => void router.invalidate()}>{uiRetry()}</Button>}
        className="flex-1 pb-18"
      />
    </main>
  )
}
