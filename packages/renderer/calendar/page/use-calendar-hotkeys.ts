import { useEffect, useEffectEvent } from 'react'
import { isEditableTarget } from '#renderer/foundation/browser/page-situation'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'
import type { CalendarView } from '../model/calendar-view'

const OVERLAYS =
  '[data-slot="popover-content"], [data-slot="dropdown-menu-content"], [role="menu"], [data-calendar-v2-overlay], .navigation-scrim'

export interface CalendarCommands {
  onToday(): void
  onNewEvent(): void
  onStep(steps: 1 | -1): void
  onView(view: CalendarView): void
}

function isIgnored({ target, metaKey, ctrlKey, altKey, defaultPrevented }: KeyboardEvent): boolean {
  const hasOverlay = document.querySelector(OVERLAYS) !== null || isEscapeOwnedElsewhere()
  return isEditableTarget(target) || metaKey || ctrlKey || altKey || defaultPrevented || hasOverlay
}

export function useCalendarHotkeys({ onToday, onNewEvent, onStep, onView }: CalendarCommands): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const commands: Readonly<Record<string, () => void>> = {
      t: onToday,
      n: onNewEvent,
      arrowleft: () => onStep(-1),
      arrowright: () => onStep(1),
      1: () => onView('day'),
      2: () => onView('week'),
      3: () => onView('month'),
    }
    const command = commands[event.key.toLowerCase()]
    if (command === undefined || isIgnored(event)) return
    event.preventDefault()
    command()
  })

  useEffect(() => {
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [])
}
