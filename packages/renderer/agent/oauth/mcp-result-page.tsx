import { useQueryClient } from '@tanstack/react-query'
import { useNavigate, useSearch } from '@tanstack/react-router'
import { useState } from 'react'
import { isMainlandEdition } from '#renderer/foundation/http/default-api-headers'
import { refreshAfterOAuthSuccess } from '../connectors/refresh-after-oauth'
import { McpResultContent } from './mcp-result-content'
import {
  buildCustomMcpResultDeepLink,
  buildMcpResultDeepLink,
  isCalendarResultTarget,
  parseMcpResultSearch,
} from './mcp-result-contract'
import { readPopupFlowMarker } from './open-oauth-popup'

const edition = isMainlandEdition() ? 'cn' : 'us'

/** Phones have no application that the link could open. */
const isDesktopClass = () => !/iPhone|iPad|iPod|Android/i.test(navigator.userAgent)

function wasOpenedByPage(): boolean {
  try {
    return window.opener !== null && window.opener !== window
  } catch {
    return false
  }
}

/** The end of an authorisation for an app or a calendar. */
export function McpResultPage() {
  const search = parseMcpResultSearch(useSearch({ strict: false }))
  const isCalendar = isCalendarResultTarget(search)
  const deepLink = buildMcpResultDeepLink(search.status, edition, isCalendar ? 'calendar' : 'connectors')
  return <ResultPage search={search} returnRoute={isCalendar ? '/calendar' : '/ai/connectors'} deepLink={deepLink} />
}

/** The end of an authorisation for one of the user's own connectors. */
export function CustomMcpResultPage() {
  const search = parseMcpResultSearch(useSearch({ strict: false }))
  const deepLink = buildCustomMcpResultDeepLink(search.status, edition)
  return <ResultPage search={search} returnRoute="/ai/connectors" deepLink={deepLink} />
}

interface ResultPageProps {
  readonly search: ReturnType<typeof parseMcpResultSearch>
  readonly returnRoute: string
  readonly deepLink: string
}

function ResultPage({ search, returnRoute, deepLink }: ResultPageProps) {
  const client = useQueryClient()
  const navigate = useNavigate()
  // Read once: the opener clears the marker when it has the result.
  const [opened] = useState(() => {
    const popupFlowId = readPopupFlowMarker(window, search.provider)?.id
    return { popupFlowId, isOpenedWindow: popupFlowId !== undefined || wasOpenedByPage() }
  })
  return (
    <McpResultContent
      {...opened}
      search={search}
      desktopReturnUrl={isDesktopClass() ? deepLink : undefined}
      onSuccess={() => void refreshAfterOAuthSuccess(client)}
      navigateToApps={() => void navigate({ href: returnRoute, replace: true })}
    />
  )
}
