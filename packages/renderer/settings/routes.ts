import { createRoute } from '@tanstack/react-router'
import { authenticatedRoute } from '#renderer/foundation/routing/require-session'
import { screen } from '#renderer/foundation/routing/screen'

export interface SettingsSearch {
  readonly section?: string
  readonly highlight?: 'ring'
}

const settingsRoute = createRoute({
  getParentRoute: () => authenticatedRoute,
  path: '/settings',
  validateSearch: ({ section, highlight }: Record<string, unknown>): SettingsSearch => ({
    section: typeof section === 'string' ? section : undefined,
    highlight: highlight === 'ring' ? highlight : undefined,
  }),
  component: screen(() => import('./settings-window-page'), 'SettingsWindowPage'),
  pendingComponent: screen(() => import('#renderer/shell/app-shell-skeleton'), 'AppShellSkeleton'),
  pendingMinMs: 0,
})

export const settingsRoutes = [settingsRoute] as const
