/*
 * Draws a shortcut notice as a tinted strip with an icon, the message and an optional button. The
 * tone selects icon, ARIA role and colours together, so an error is an alert and a warning a
 * quieter status. When another element announces the message, the text here is hidden from
 * assistive technology, but the button stays reachable.
 */
import { MaterialSymbolIconError } from '#renderer/icons/audio-icons'
import { InterfaceIconRefresh, InterfaceIconShield } from '#renderer/icons/interface-icons'
import { Button } from '#renderer/ui/button'
import './feedback-notice.css'
import type { ShortcutNotice } from './notices'

const TONES = {
  error: { Icon: MaterialSymbolIconError, role: 'alert', look: 'bg-destructive-tint/10 text-destructive' },
  warning: { Icon: InterfaceIconShield, role: 'status', look: 'bg-warning-mark/12 text-warning' },
} as const

interface ShortcutCaptureFeedbackNoticeProps {
  readonly notice: ShortcutNotice
  /** False where a separate live region announces the message. */
  readonly announce?: boolean
}

export function ShortcutCaptureFeedbackNotice({ notice, announce = true }: ShortcutCaptureFeedbackNoticeProps) {
  const { message, action, sequence = 0 } = notice
  const { Icon, role, look } = TONES[notice.tone]
  // The attribute flips whenever the sequence goes up by one: 1 sets none, 2 gives even, 3 gives
  // odd. Styles can therefore react to a repeat even when the message is the same.
  const parity = sequence % 2 === 0 ? 'even' : 'odd'
  return (
    <div
      data-slot="shortcut-capture-feedback"
      data-replay={sequence > 1 ? parity : undefined}
      className={`mb-3 flex items-center gap-2 rounded-md px-2 py-1.5 text-xs/4.25 ${look}`}
    >
      <Icon className="size-3.5 shrink-0" />
      <p
        className="min-w-0 flex-1 wrap-anywhere"
        {...(announce ? { role, 'aria-atomic': true } : { 'aria-hidden': true })}
      >
        {message}
      </p>
      {action && (
        <Button variant="outline" size="sm" onClick={action.onClick}>
          {action.icon === 'recheck' && <InterfaceIconRefresh data-icon="inline-start" />}
          {action.label}
        </Button>
      )}
    </div>
  )
}
