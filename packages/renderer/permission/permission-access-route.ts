import { createRoute } from '@tanstack/react-router'
import { isPermissionAccessContext, type PermissionAccessContext } from '#shared/permission-domain/access'
import { rootRoute } from '../app/root-route'
import { screen } from '../app/screen'

export interface PermissionAccessSearch {
  readonly context: PermissionAccessContext
}

export const permissionAccessRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/permission-access',
  validateSearch: ({ context }: Record<string, unknown>): PermissionAccessSearch => ({
    context: isPermissionAccessContext(context) ? context : 'recording',
  }),
  component: screen(() => import('./permission-access-route-page'), 'PermissionAccessRoutePage'),
})
