/*
 * Renders a status line that names the provider, with one button that hands the press to the
 * caller and one that hides the line.
 */
import { useState } from 'react'
import { ControlIconClose } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/calendar-accounts'
import { Button } from '#renderer/ui/button'

interface ReconnectBannerProps {
  readonly providerName: string
  readonly isConnecting: boolean
  readonly onReconnect: () => void
}

/** Says that a linked account needs a new sign-in. Closed, it stays away until the calendar is opened again. */
export function ReconnectBanner({ providerName, isConnecting, onReconnect }: ReconnectBannerProps) {
  // Lasts as long as this mounted instance and is not reported to the caller. Another provider
  // name passed to the same instance does not bring a closed notice back.
  const [isClosed, setClosed] = useState(false)
  if (isClosed) return null
  return (
    <div
      role="status"
      className="mx-3 mb-1 flex items-center gap-2 rounded-md bg-warning-mark/12 py-1 ps-3 pe-1 text-xs text-warning"
    >
      <span className="flex-1">{m.calendarReconnectMessage({ provider: providerName })}</span>
      <Button variant="outline" size="sm" disabled={isConnecting} onClick={onReconnect}>
        {m.calendarReconnect()}
      </Button>
      <Button variant="ghost" size="icon-sm" aria-label={m.calendarHideNotice()} onClick={() => setClosed(true)}>
        <ControlIconClose />
      </Button>
    </div>
  )
}
