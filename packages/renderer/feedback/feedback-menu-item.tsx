/*
 * Renders a menu entry that opens the report form with the caller's trigger. The click only
 * creates a session; the host component draws the form from that shared session.
 */
import { InterfaceIconAlertBubble } from '#renderer/icons/interface-icons'
import { feedbackReport } from '#renderer/messages/feedback'
import { DropdownMenuItem } from '#renderer/ui/dropdown-menu'
import type { FeedbackTrigger } from '#shared/diagnostic-feedback/feedback-terms'
import { pageFeedback } from './page-feedback'

export function FeedbackMenuItem({ trigger }: { trigger: FeedbackTrigger }) {
  return (
    <DropdownMenuItem onClick={() => pageFeedback.openDiagnosticFeedback(trigger)}>
      <InterfaceIconAlertBubble />
      {feedbackReport()}
    </DropdownMenuItem>
  )
}
