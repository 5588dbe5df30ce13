import { useQueryClient } from '@tanstack/react-query'
import { getRouteApi } from '@tanstack/react-router'
import { useEffect, useEffectEvent } from 'react'
import { refreshAfterOAuthSuccess } from '#renderer/oauth/refresh-after-oauth'

const route = getRouteApi('/(authenticated)/(workspace)/ai/connectors')

/**
 * The link by which the system browser returns leaves its outcome in the page's search. Anybody can open such a link,
 * so it only makes the page ask the backend.
 */
export function useConnectorsResultHint(recheck: () => Promise<void>): void {
  const client = useQueryClient()
  const { mcpResult, customMcpAuth } = route.useSearch()
  const navigate = route.useNavigate()
  const isReturning = mcpResult !== undefined || customMcpAuth !== undefined

  const takeHint = useEffectEvent(() => {
    void recheck()
    void refreshAfterOAuthSuccess(client)
    void navigate({ search: {}, replace: true })
  })
  useEffect(() => {
    if (isReturning) takeHint()
  }, [isReturning])
}
