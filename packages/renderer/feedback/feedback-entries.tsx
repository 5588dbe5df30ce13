import { type ComponentType, lazy, Suspense } from 'react'
import { isDiagnosticFeedbackEnabled } from '#shared/diagnostic-feedback/feedback-gate'
import type { FeedbackTrigger } from '#shared/diagnostic-feedback/feedback-terms'
import type { ErrorSurfaceFeedbackButtonProps } from './error-surface-feedback-button'
import type { FeedbackButtonProps } from './feedback-button'

/**
 * Shows a part of the problem reports, which loads only while they are switched on. The error pages use it, so a part
 * that does not load stays away instead of failing them again.
 */
function whileEnabled<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  const Part = lazy(async () => ({ default: await load().catch((): ComponentType<Props> => () => null) }))
  return (props) =>
    isDiagnosticFeedbackEnabled() ? (
      <Suspense>
        <Part {...props} />
      </Suspense>
    ) : null
}

/** Shows the form, whoever opens it. Mounted once in a page. */
export const DiagnosticFeedbackHost = whileEnabled<object>(
  async () => (await import('./feedback-host')).DiagnosticFeedbackHost,
)

/** Opens the form from where a problem shows. */
export const FeedbackButton = whileEnabled<FeedbackButtonProps>(
  async () => (await import('./feedback-button')).FeedbackButton,
)

export const ErrorSurfaceFeedbackButton = whileEnabled<ErrorSurfaceFeedbackButtonProps>(
  async () => (await import('./error-surface-feedback-button')).ErrorSurfaceFeedbackButton,
)

export const FeedbackMenuItem = whileEnabled<{ trigger: FeedbackTrigger }>(
  async () => (await import('./feedback-menu-item')).FeedbackMenuItem,
)
