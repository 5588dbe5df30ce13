import type { QueryClient } from '@tanstack/react-query'
import { createRootRouteWithContext } from '@tanstack/react-router'
import type { ComponentType } from 'react'

/** What every route's loader gets. `app/` supplies it, so that routing depends on no feature. */
export interface PageRouterContext {
  readonly queryClient: QueryClient
  /** Wraps the screen of every route, and renders the outlet. */
  readonly RootDocument: ComponentType
  /** Starts loading the profile and settings of the signed-in user. */
  loadAccount(token: string): Promise<void>
}

export const rootRoute = createRootRouteWithContext<PageRouterContext>()({ component: Root })

function Root() {
  const RootDocument: ComponentType = rootRoute.useRouteContext({ select: (context) => context.RootDocument })
  return <RootDocument />
}
