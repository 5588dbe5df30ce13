/*
 * Renders a ghost button that opens the problem report through the shared page feedback, passing
 * on the caller's trigger. With `iconOnly` the label moves from the visible text to the accessible
 * name and the tooltip.
 */
import type { ComponentProps } from 'react'
import { InterfaceIconAlertBubble } from '#renderer/icons/interface-icons'
import { feedbackReport } from '#renderer/messages/feedback'
import { Button, type ButtonLook } from '#renderer/ui/button'
import type { FeedbackTrigger } from '#shared/diagnostic-feedback/feedback-terms'
import { pageFeedback } from './page-feedback'

export interface FeedbackButtonProps extends Omit<ComponentProps<'button'>, 'onClick' | 'children'>, ButtonLook {
  trigger: FeedbackTrigger
  /** For toolbars: the label is the tooltip. */
  iconOnly?: boolean
}

export function FeedbackButton({ trigger, iconOnly = false, ...props }: FeedbackButtonProps) {
  const label = feedbackReport()
  const icon = <InterfaceIconAlertBubble {...(!iconOnly && { 'data-icon': 'inline-start' })} />
  // The caller's props are spread last, so they override the variant, size and label set before
  // them.
  return (
    <Button
      variant="ghost"
      {...(iconOnly && { size: 'icon', 'aria-label': label, 'data-tip': label })}
      onClick={() => pageFeedback.openDiagnosticFeedback(trigger)}
      {...props}
    >
      {icon}
      {!iconOnly && label}
    </Button>
  )
}
