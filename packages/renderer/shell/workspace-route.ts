import { createRoute } from '@tanstack/react-router'
import { authenticatedRoute } from '#renderer/foundation/routing/require-session'

/** The parent of every route that is shown inside the workspace frame, which the route tree gives it. */
export const workspaceRoute = createRoute({ getParentRoute: () => authenticatedRoute, id: '(workspace)' })
