import { useState } from 'react'
import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { InterfaceIconMore, InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/calendar-accounts'
import { uiCancel } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { Spinner } from '#renderer/ui/spinner'
import { colorStyle } from '../event-look'
import type { CalendarAccount, ExternalCalendar, ExternalProviderEntry } from '../model/calendar-account'
import { type ExternalProvider, PROVIDER_NAMES } from '../model/calendar-event'
import { colorOfCalendar } from '../model/map-server-event'
import { uncoverGrid } from '../page/use-side-panel'
import { ProviderIcon } from './calendar-target-icon'
import { DefaultCalendarPicker } from './default-calendar-picker'
import { PanelHeading } from './panel-heading'
import type { CalendarAccountsController } from './use-calendar-accounts'

/** The linked accounts with their calendars, those that can be linked, and the calendar for new events. */
export function AccountPanel({ controller }: { readonly controller: CalendarAccountsController }) {
  const { accounts, providers, connectingProvider, flow } = controller
  const [disconnecting, setDisconnecting] = useState<ExternalProvider | null>(null)
  const asked = useRetainedValue(disconnecting)
  const provider = { provider: asked ? PROVIDER_NAMES[asked] : '' }
  if (accounts.length + providers.length === 0) return null
  return (
    <section
      aria-label={m.calendarAccounts()}
      data-rows=""
      className="max-h-[45%] shrink-0 overflow-y-auto border-t border-border px-2 py-2 text-row"
    >
      {accounts.map((account) => (
        <AccountCalendars
          key={account.provider}
          account={account}
          controller={controller}
          onRequestDisconnect={() => setDisconnecting(account.provider)}
        />
      ))}
      {providers.length > 0 && <PanelHeading>{m.calendarAddAccount()}</PanelHeading>}
      {providers.map((entry) => (
        <CalendarProviderRow
          key={entry.source}
          entry={entry}
          isConnecting={connectingProvider === entry.source}
          addDisabled={connectingProvider !== undefined}
          onAdd={() => {
            controller.connect(entry.source)
            uncoverGrid()
          }}
          onCancelConnect={flow.cancel}
        />
      ))}
      {controller.writableCalendars.length > 1 && <DefaultCalendarPicker controller={controller} />}
      <ConfirmDialog
        open={disconnecting !== null}
        title={m.calendarDisconnectTitle(provider)}
        description={m.calendarDisconnectMessage(provider)}
        confirmLabel={m.calendarDisconnect()}
        onOpenChange={(isOpen) => isOpen || setDisconnecting(null)}
        onConfirm={() => {
          if (disconnecting) controller.disconnectProvider(disconnecting)
          setDisconnecting(null)
        }}
      />
    </section>
  )
}

interface AccountCalendarsProps {
  readonly account: CalendarAccount
  readonly controller: CalendarAccountsController
  readonly onRequestDisconnect: () => void
}

function AccountCalendars({ account, controller, onRequestDisconnect }: AccountCalendarsProps) {
  const { provider, externalEmail, calendars, selectedCalendarIds, calendarsError } = account
  const name = externalEmail ?? PROVIDER_NAMES[provider]
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would need a legend of its own
    <div role="group" aria-label={`${PROVIDER_NAMES[provider]}, ${name}`}>
      <div className="flex h-7 items-center gap-2 ps-1.5 text-xs text-muted-foreground">
        <ProviderIcon provider={provider} />
        <span className="flex-1 truncate" data-tip={name}>
          {name}
        </span>
        <CalendarAccountMenu
          name={name}
          isDisabled={controller.accountChangesPending}
          onSync={() => controller.syncNow(provider)}
          onRequestDisconnect={onRequestDisconnect}
        />
      </div>
      {calendars.map((calendar) => (
        <CalendarToggleRow
          key={calendar.calendarId}
          calendar={calendar}
          checked={selectedCalendarIds.includes(calendar.calendarId)}
          onToggle={() => controller.toggleCalendar(account, calendar.calendarId)}
        />
      ))}
      {calendarsError && <p className="px-1.5 py-1 text-xs text-warning">{m.calendarListUnavailable()}</p>}
    </div>
  )
}

interface CalendarAccountMenuProps {
  readonly name: string
  readonly isDisabled: boolean
  readonly onSync: () => void
  readonly onRequestDisconnect: () => void
}

function CalendarAccountMenu({ name, isDisabled, onSync, onRequestDisconnect }: CalendarAccountMenuProps) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={<Button variant="ghost" size="icon-sm" aria-label={m.calendarAccountOptions({ account: name })} />}
      >
        <InterfaceIconMore className="size-4" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="min-w-40">
        <DropdownMenuItem disabled={isDisabled} onClick={onSync}>
          <InterfaceIconRefresh />
          {m.calendarSyncNow()}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" disabled={isDisabled} onClick={onRequestDisconnect}>
          {m.calendarDisconnect()}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface CalendarToggleRowProps {
  readonly calendar: ExternalCalendar
  readonly checked: boolean
  readonly onToggle: () => void
}

function CalendarToggleRow({ calendar, checked, onToggle }: CalendarToggleRowProps) {
  const { calendarId, name, backgroundColor, canWrite } = calendar
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole row is the control
    <button
      type="button"
      role="checkbox"
      aria-checked={checked}
      onClick={onToggle}
      style={colorStyle({ color: colorOfCalendar(calendarId), colorHex: backgroundColor })}
      className="flex h-7 w-full items-center gap-2 rounded-md px-1.5 text-start outline-ring hover:bg-foreground/5 focus-visible:outline-2 focus-visible:-outline-offset-2"
    >
      <span className="size-4 shrink-0 rounded-full inset-ring-2 inset-ring-(--cal-accent)">
        <span
          className={`grid size-4 place-items-center rounded-full bg-(--cal-accent) text-white transition-[scale,opacity] duration-panel motion-reduce:transition-none ${checked ? '' : 'scale-50 opacity-0'}`}
        >
          <ControlIconCheck className="size-3" />
        </span>
      </span>
      <span className="flex-1 truncate" title={name}>
        {name}
      </span>
      {canWrite === false && (
        <span className="shrink-0 rounded-full bg-muted px-1.5 text-2xs text-muted-foreground">
          {m.calendarReadOnlyBadge()}
        </span>
      )}
    </button>
  )
}

interface CalendarProviderRowProps {
  readonly entry: ExternalProviderEntry
  readonly isConnecting: boolean
  readonly addDisabled: boolean
  readonly onAdd: () => void
  readonly onCancelConnect: () => void
}

function CalendarProviderRow({ entry, isConnecting, addDisabled, onAdd, onCancelConnect }: CalendarProviderRowProps) {
  return (
    <div className="grid min-h-8 grid-cols-[1rem_1fr_auto] items-center gap-x-2 px-1.5">
      <ProviderIcon provider={entry.source} />
      <span className="truncate">{entry.name}</span>
      {isConnecting ? (
        <Button variant="ghost" size="sm" onClick={onCancelConnect}>
          {uiCancel()}
        </Button>
      ) : (
        <Button
          variant="outline"
          size="sm"
          disabled={addDisabled}
          aria-label={`${m.calendarAddProvider()}: ${entry.name}`}
          onClick={onAdd}
        >
          {m.calendarAddProvider()}
        </Button>
      )}
      {isConnecting && (
        <span className="col-span-2 col-start-2 flex items-center gap-1 text-xs text-muted-foreground">
          <Spinner className="size-3" />
          {m.calendarConnecting()}
        </span>
      )}
    </div>
  )
}
