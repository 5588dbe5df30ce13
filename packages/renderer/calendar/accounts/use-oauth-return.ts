import { useQueryClient } from '@tanstack/react-query'
import { useRouter, useSearch } from '@tanstack/react-router'
import { useEffect, useEffectEvent } from 'react'
import { refreshAfterOAuthSuccess } from '#renderer/oauth/refresh-after-oauth'
import type { ConnectorOAuthFlow } from '#renderer/oauth/use-connector-oauth-flow'
import { validateCalendarSearch } from '../calendar-search'

/** The link back from the browser says how it went, but anybody can write such a link: the backend is asked instead. */
export function useOAuthReturn(flow: ConnectorOAuthFlow): void {
  const client = useQueryClient()
  const router = useRouter()
  const { mcpResult } = validateCalendarSearch(useSearch({ strict: false }))

  const finish = useEffectEvent(() => {
    // After a refusal there is nothing left to wait for in the browser.
    void flow.recheck().then(() => mcpResult === 'fail' && flow.cancel())
    void refreshAfterOAuthSuccess(client)
    const { date, view } = validateCalendarSearch(router.latestLocation.search)
    void router.navigate({ to: '/calendar', search: { date, view }, replace: true, resetScroll: false })
  })
  useEffect(() => {
    if (mcpResult !== undefined) finish()
  }, [mcpResult])
}
