import { useQueryErrorResetBoundary } from '@tanstack/react-query'
import { type ErrorComponentProps, Link, useMatch, useRouter } from '@tanstack/react-router'
import { useEffect, useState } from 'react'
import { ErrorSurfaceFeedbackButton } from '#renderer/feedback/feedback-entries'
import { businessCodeOfHttpError, errorCopyForType, toApiErrorCopy } from '#renderer/foundation/errors/api-error-copy'
import { classifyRequestError } from '#renderer/foundation/errors/classify-request-error'
import { describeErrorMessage, isCodeLoadError } from '#renderer/foundation/errors/describe-error'
import { reloadPage } from '#renderer/foundation/errors/reload-page'
import { reportRouteBoundaryError } from '#renderer/foundation/errors/report-route-boundary-error'
import { getBusinessCode, HttpError } from '#renderer/foundation/http/request-errors'
import { InterfaceIconArrowLeft, InterfaceIconHome, InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/error-pages'
import { useLocale } from '#renderer/messages/locale'
import { uiBack, uiRetry } from '#renderer/messages/ui'
import { Button, buttonClassNames } from '#renderer/ui/button'
import { DarkCanvasLayout } from './dark-canvas-layout'
import { ErrorCard, PILL } from './error-card'
import { ErrorDetailsDisclosure } from './error-details-disclosure'
// Inline, since this page also shows when files cannot be loaded.
import illustration from './loose-thread.jpg?inline'

function businessMessageOf(error: unknown): string | undefined {
  const code = error instanceof HttpError ? businessCodeOfHttpError(error) : getBusinessCode(error)
  return code === undefined ? undefined : toApiErrorCopy(error)?.message
}

/** Replaces a screen that failed to load or render. An overlay window stays empty: the user works beneath it. */
export function RouteErrorPage({ error, reset }: ErrorComponentProps) {
  const router = useRouter()
  const queryErrors = useQueryErrorResetBoundary()
  const routeId = useMatch({ strict: false, shouldThrow: false, select: (match) => match.routeId }) ?? 'unknown-route'
  useLocale()
  useEffect(() => reportRouteBoundaryError(error, routeId), [error, routeId])
  if (document.documentElement.hasAttribute('data-overlay')) return null

  async function retry(): Promise<void> {
    if (isCodeLoadError(error)) return reloadPage()
    // Resetting the boundary alone would show the failure that the loader or the query has kept.
    queryErrors.reset()
    await router.invalidate()
    reset?.()
  }

  const { type, retryable } = classifyRequestError(error)
  const copy = errorCopyForType(type)
  return (
    <DarkCanvasLayout>
      <ErrorCard
        icon={<img src={illustration} alt="" className="size-28 rounded-full" />}
        title={copy.title()}
        message={businessMessageOf(error) ?? copy.message()}
        action={
          <>
            {retryable && (
              <Button
                size="lg"
                className={`${PILL} bg-brand text-brand-foreground hover:bg-brand/85`}
                onClick={() => void retry()}
              >
                <InterfaceIconRefresh />
                {uiRetry()}
              </Button>
            )}
            <BackOrHome />
            <ErrorSurfaceFeedbackButton variant="dark-canvas" />
          </>
        }
      />
      <ErrorDetailsDisclosure message={describeErrorMessage(error)} />
    </DarkCanvasLayout>
  )
}

function BackOrHome() {
  const { history } = useRouter()
  const [canGoBack] = useState(() => history.canGoBack())
  const look = { variant: 'outline', size: 'lg', className: PILL } as const
  return canGoBack ? (
    <Button {...look} onClick={() => history.back()}>
      <InterfaceIconArrowLeft />
      {uiBack()}
    </Button>
  ) : (
    <Link to="/" className={buttonClassNames(look)}>
      <InterfaceIconHome />
      {m.errorHome()}
    </Link>
  )
}
