import { Tabs as BaseTabs } from '@base-ui/react/tabs'
import {
  InterfaceIconChevronLeft,
  InterfaceIconChevronRight,
  InterfaceIconPlus,
  InterfaceIconSidePanel,
} from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/calendar'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { HeaderIconButton } from '#renderer/shell/header/header-icon-button'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { Button } from '#renderer/ui/button'
import { SurfaceHeader, SurfaceHeaderActions } from '#renderer/ui/surface-header'
import { Tabs, TabsList, TabsTrigger } from '#renderer/ui/tabs'
import { localInstant } from '#shared/calendar-domain/day'
import { GRID_PANEL_ID } from '../cards/card-dismissal'
import { CALENDAR_VIEWS, type CalendarView, parseCalendarView } from '../model/calendar-view'
import type { CalendarCommands } from './use-calendar-hotkeys'
import type { SidePanelState } from './use-side-panel'

export const VIEW_NAMES = { day: m.calendarViewDay, week: m.calendarViewWeek, month: m.calendarViewMonth }

export function CalendarHeader({
  view,
  anchor,
  commands,
  sidePanel,
}: {
  view: CalendarView
  anchor: string
  commands: CalendarCommands
  sidePanel: SidePanelState
}) {
  return (
    <SurfaceHeader className="ps-4 @max-lg/calendar:h-auto @max-lg/calendar:flex-wrap @max-lg/calendar:py-2">
      <WorkspaceHeaderSpace firstVisible />
      <MonthTitle anchor={anchor} />
      <div className="app-no-drag flex shrink-0 items-center gap-0.5">
        <HeaderIconButton label={m.calendarPrevious()} onClick={() => commands.onStep(-1)}>
          <InterfaceIconChevronLeft />
        </HeaderIconButton>
        <Button variant="ghost" size="sm" onClick={commands.onToday}>
          {m.calendarToday()}
        </Button>
        <HeaderIconButton label={m.calendarNext()} onClick={() => commands.onStep(1)}>
          <InterfaceIconChevronRight />
        </HeaderIconButton>
      </div>
      <SurfaceHeaderActions className="app-no-drag gap-2 @max-lg/calendar:ms-0 @max-lg/calendar:w-full">
        <CalendarViewTabs view={view} onView={commands.onView} />
        <Button variant="outline" aria-label={m.calendarNewEvent()} onClick={commands.onNewEvent}>
          <InterfaceIconPlus />
          <span className="@max-3xl/calendar:hidden">{m.calendarNewEvent()}</span>
        </Button>
        <HeaderIconButton
          label={m.calendarSidePanel()}
          aria-pressed={sidePanel.isOpen}
          className="aria-pressed:bg-accent aria-pressed:text-foreground"
          onClick={sidePanel.toggle}
        >
          <InterfaceIconSidePanel className="-scale-x-100" />
        </HeaderIconButton>
      </SurfaceHeaderActions>
    </SurfaceHeader>
  )
}

/** Wide enough for most months, so that the arrows stay under the pointer while paging. */
function MonthTitle({ anchor }: { anchor: string }) {
  const parts = new Intl.DateTimeFormat(getCurrentLocale(), { month: 'long', year: 'numeric' }).formatToParts(
    localInstant(anchor),
  )
  return (
    <h1 aria-live="polite" className="truncate text-lg font-semibold @2xl/calendar:min-w-38">
      {parts.map(({ type, value }, index) => (
        // What stands between month and year belongs to the year, such as "年" or "de".
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a date never change places
        <span key={index} className={type === 'year' || index === 1 ? 'font-normal text-muted-foreground' : undefined}>
          {value}
        </span>
      ))}
    </h1>
  )
}

function CalendarViewTabs({ view, onView }: { view: CalendarView; onView: (view: CalendarView) => void }) {
  return (
    <Tabs value={view} onValueChange={(value) => onView(parseCalendarView(value) ?? view)}>
      <TabsList activateOnFocus aria-label={m.calendarViews()} className="relative isolate grid grid-cols-3">
        <BaseTabs.Indicator className="absolute top-0.5 left-0 -z-1 h-6 w-(--active-tab-width) translate-x-(--active-tab-left) rounded-md bg-surface-raised shadow-card transition-transform duration-panel ease-panel motion-reduce:transition-none" />
        {CALENDAR_VIEWS.map((name) => (
          <TabsTrigger
            key={name}
            value={name}
            aria-controls={GRID_PANEL_ID}
            className="h-6 bg-transparent! px-3 text-xs shadow-none!"
          >
            {VIEW_NAMES[name]()}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  )
}
