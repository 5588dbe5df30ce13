import type { FeedbackFault } from '#shared/diagnostic-feedback/feedback-terms'
import { FeedbackButton } from './feedback-button'

const LOOKS = {
  'dark-canvas': { size: 'lg', className: 'rounded-full px-4' },
  'inline-compact': {},
} as const

export interface ErrorSurfaceFeedbackButtonProps {
  variant: keyof typeof LOOKS
  /** The reported fault that the screen shows. */
  fault?: FeedbackFault | undefined
}

/** Stands beside the retry button of a screen that failed. */
export function ErrorSurfaceFeedbackButton({ variant, fault }: ErrorSurfaceFeedbackButtonProps) {
  return (
    <FeedbackButton
      data-slot="error-surface-feedback-button"
      data-variant={variant}
      trigger={{ scene: 'error-boundary', entryPoint: 'error-boundary', defaultTag: 'crash_or_blank', fault }}
      {...LOOKS[variant]}
    />
  )
}
