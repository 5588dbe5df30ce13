import { createRoute } from '@tanstack/react-router'
import { lazyComponent } from '#renderer/foundation/routing/lazy-component'
import { screen } from '#renderer/foundation/routing/screen'
import { workspaceRoute } from '#renderer/shell/workspace-route'
import { validateCalendarSearch } from './calendar-search'

const calendarRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/calendar',
  validateSearch: validateCalendarSearch,
  // The open page loads another period itself.
  shouldReload: ({ cause }) => cause !== 'stay',
  async loader({ context: { queryClient, token }, location }) {
    const { loadCalendar } = await import('./load-calendar')
    loadCalendar(queryClient, token, validateCalendarSearch(location.search))
  },
  component: screen(() => import('./page/calendar-page'), 'CalendarPage'),
  errorComponent: lazyComponent(() => import('./page/calendar-error-view'), 'CalendarErrorView'),
})

export const calendarRoutes = [calendarRoute] as const
