import { createRoute } from '@tanstack/react-router'
import { authenticatedRoute } from './require-session'
import { screen } from './screen'

export const plainFrameRoute = createRoute({
  getParentRoute: () => authenticatedRoute,
  id: 'plain-frame',
  component: screen(() => import('./plain-frame'), 'PlainFrame'),
})
