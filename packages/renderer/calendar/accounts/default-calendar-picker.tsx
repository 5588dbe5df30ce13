/*
 * Shows the current default calendar on a button and lists the writable calendars in its menu,
 * where the row with the default's key is marked. No choice is kept here: the picked key goes to
 * the controller, and label, icon and mark follow once the controller reports another default. The
 * same label also serves as the button's tip, because the visible text is cut off when it is too
 * long.
 */
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/calendar-accounts'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { calendarLabel } from '../editor/writable-calendars'
import { CalendarTargetIcon } from './calendar-target-icon'
import { PanelHeading } from './panel-heading'
import type { CalendarAccountsController } from './use-calendar-accounts'

/** The calendar that new events start in. */
export function DefaultCalendarPicker({ controller }: { readonly controller: CalendarAccountsController }) {
  // The pending flag covers each change the controller runs, so the rows are also disabled while a
  // sync or a disconnection is under way.
  const { writableCalendars, defaultCalendar: current, accountChangesPending } = controller
  const label = calendarLabel(current)
  return (
    <>
      <PanelHeading>{m.calendarDefault()}</PanelHeading>
      <DropdownMenu>
        <DropdownMenuTrigger
          data-testid="default-calendar-trigger"
          data-tip={label}
          render={<Button variant="outline" className="mx-1.5 w-[calc(100%-0.75rem)] justify-start gap-2" />}
        >
          <CalendarTargetIcon optionKey={current.key} />
          <span className="truncate">{label}</span>
          <InterfaceIconChevronDown className="ms-auto size-3" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="min-w-60">
          <DropdownMenuRadioGroup value={current.key} onValueChange={controller.changeDefaultCalendar}>
            {writableCalendars.map((option) => (
              <DropdownMenuRadioItem key={option.key} value={option.key} closeOnClick disabled={accountChangesPending}>
                <CalendarTargetIcon optionKey={option.key} />
                {calendarLabel(option)}
              </DropdownMenuRadioItem>
            ))}
          </DropdownMenuRadioGroup>
        </DropdownMenuContent>
      </DropdownMenu>
    </>
  )
}
