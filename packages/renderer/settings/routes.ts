import { createRoute } from '@tanstack/react-router'
import { authenticatedRoute } from '#renderer/foundation/routing/require-session'
import { screen } from '#renderer/foundation/routing/screen'

export interface SettingsSearch {
  readonly section?: string
  readonly highlight?: 'ring'
}

/** `app/route-tree` gives it its component, which stands above this folder. */
export const settingsRoute = createRoute({
  getParentRoute: () => authenticatedRoute,
  path: '/settings',
  validateSearch: ({ section, highlight }: Record<string, unknown>): SettingsSearch => ({
    section: typeof section === 'string' ? section : undefined,
    highlight: highlight === 'ring' ? highlight : undefined,
  }),
  pendingComponent: screen(() => import('#renderer/shell/app-shell-skeleton'), 'AppShellSkeleton'),
  pendingMinMs: 0,
})
