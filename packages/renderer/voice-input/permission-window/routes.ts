import { createRoute } from '@tanstack/react-router'
import { requireDesktop } from '#renderer/foundation/routing/require-desktop'
import { rootRoute } from '#renderer/foundation/routing/root-route'
import { screen } from '#renderer/foundation/routing/screen'
import { isPermissionAccessContext, type PermissionAccessContext } from '#shared/permission-domain/access'

export interface PermissionAccessSearch {
  readonly context: PermissionAccessContext
  /** Set for a practice run of the voice keyboard's guide. */
  readonly practice?: 1
}

const permissionAccessRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/permission-access',
  beforeLoad: requireDesktop,
  validateSearch: ({ context, practice }: Record<string, unknown>): PermissionAccessSearch => ({
    context: isPermissionAccessContext(context) ? context : 'recording',
    practice: practice === 1 || practice === true ? 1 : undefined,
  }),
  component: screen(() => import('./permission-access-route-page'), 'PermissionAccessRoutePage'),
})

export const permissionRoutes = [permissionAccessRoute] as const
