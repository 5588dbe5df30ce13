import { createRoute, notFound } from '@tanstack/react-router'
import { authenticatedRoute } from '#renderer/foundation/routing/require-session'
import { screen } from '#renderer/foundation/routing/screen'
import { getInitialContentWindowTarget } from '#renderer/shell/content-windows/content-window-store'

/** The only page of a note's or chat's own window. */
export const contentWindowRoute = createRoute({
  getParentRoute: () => authenticatedRoute,
  path: '/content-window',
  beforeLoad() {
    const target = getInitialContentWindowTarget()
    if (target === null) throw notFound()
    return { target }
  },
  async loader({ context: { queryClient, token, target } }) {
    await (await import('./load-content')).loadContent(queryClient, token, target)
  },
  component: screen(() => import('./content-window-page'), 'ContentWindowPage'),
})
