import type { QueryClient } from '@tanstack/react-query'
import { createContext, use } from 'react'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { createCardState } from '../cards/card-state'
import { calendarApi } from '../data/calendar-api'
import { createEventMutations } from '../data/event-mutations'
import type { GridInteraction } from '../drag/grid-interaction'
import { createScopeChooser } from '../series/scope-chooser'
import { createEventActions } from './event-actions'

export interface ActiveDrag {
  readonly interaction: GridInteraction
  /** Of a dragged todo. */
  readonly title?: string
  /** The pointer is up, and the drop waits for the user's choice of a scope. */
  readonly isDropped?: boolean
}

/** The state of one open calendar page. It lives in stores, so that typing and dragging do not re-render the grid. */
export function createCalendarSession(client: QueryClient, token: string) {
  const cards = createCardState()
  const scopeChooser = createScopeChooser()
  const drag = createExternalStore<ActiveDrag | null>(null)
  const mutations = createEventMutations({ client, token, api: calendarApi })
  return { token, cards, scopeChooser, drag, events: createEventActions({ mutations, cards, scopeChooser }) }
}

export type CalendarSession = ReturnType<typeof createCalendarSession>

export const CalendarSessionContext = createContext<CalendarSession | null>(null)

export function useCalendarSession(): CalendarSession {
  const session = use(CalendarSessionContext)
  if (session === null) throw new Error('The calendar page is missing')
  return session
}
