import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { sidePanelSetting } from '../calendar-preferences'
import type { CalendarView } from '../model/calendar-view'

/** Of the whole page. With the panel beside it, a day of the week is then still wide enough for titles. */
const MIN_WIDTH_BESIDE: Record<CalendarView, number> = { day: 576, week: 880, month: 880 }

/** A panel that covers the grid is closed until it is asked for, and that is not remembered. */
const coveringPanel = createExternalStore(false)

export interface SidePanelState {
  readonly isOpen: boolean
  readonly coversGrid: boolean
  toggle(): void
}

/** Makes room for what appears on the grid. */
export function uncoverGrid(): void {
  coveringPanel.set(false)
}

export function coversGrid(view: CalendarView, pageWidth: number): boolean {
  return pageWidth < MIN_WIDTH_BESIDE[view]
}

export function useSidePanel(isCovering: boolean): SidePanelState {
  const panel = isCovering ? coveringPanel : sidePanelSetting
  const isOpen = useStore(panel)
  return { isOpen, coversGrid: isCovering, toggle: () => panel.set(!isOpen) }
}
