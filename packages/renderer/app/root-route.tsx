import type { QueryClient } from '@tanstack/react-query'
import { createRootRouteWithContext } from '@tanstack/react-router'
import { RootDocument } from './root-document'

/** What every route's loader gets. */
export interface PageRouterContext {
  readonly queryClient: QueryClient
}

export const rootRoute = createRootRouteWithContext<PageRouterContext>()({ component: RootDocument })
