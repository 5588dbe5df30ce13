/*
 * Reads the result of an authorisation from the address and prepares it for display, once for apps
 * and calendars and once for custom connectors. The first page also asks the backend whether a
 * claimed success is true; the second shows the status as it stands. Both use a shared page, which
 * adds what the window tells: the flow's id and whether another page opened it.
 */
import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { useNavigate, useSearch } from '@tanstack/react-router'
import { useState } from 'react'
import { isMainlandEdition } from '#renderer/foundation/http/default-api-headers'
import { useAccessToken } from '#renderer/foundation/session/session'
import { CALENDAR_PROVIDERS } from '#shared/backend-api/external-calendars'
import { isTargetConnected } from './is-target-connected'
import { McpResultContent } from './mcp-result-content'
import {
  buildCustomMcpResultDeepLink,
  buildMcpResultDeepLink,
  isCalendarResultTarget,
  type McpResultSearch,
  parseMcpResultSearch,
} from './mcp-result-contract'
import type { OAuthFlowTarget } from './oauth-flow-store'
import { readPopupFlowMarker } from './open-oauth-popup'
import { refreshAfterOAuthSuccess } from './refresh-after-oauth'

/**
 * Decides the scheme of the deep links: 'cn' gives tessaloom, 'us' gives tessaloom-global.
 */
const edition = isMainlandEdition() ? 'cn' : 'us'

/** Phones have no application that the link could open. */
const isDesktopClass = () => !/iPhone|iPad|iPod|Android/i.test(navigator.userAgent)

/**
 * An opener that cannot be read counts as none, and so does a window that is its own opener.
 */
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
  const client = useQueryClient()
  const isSignedIn = useAccessToken() !== ''
  // Without a target, a session or a claimed success the check below is skipped. Its data is then
  // undefined, as it is while the check runs or when it fails, and only an explicit false refutes
  // the success.
  const target = findTarget(search, isCalendar)
  // Anybody can open this page with a success in its address.
  const check = useQuery({
    queryKey: ['mcp', 'result', target],
    queryFn: target && isSignedIn && search.status === 'success' ? () => isTargetConnected(client, target) : skipToken,
    gcTime: 0,
  })
  return (
    <ResultPage
      search={search}
      isRefuted={check.data === false}
      returnRoute={isCalendar ? '/calendar' : '/ai/connectors'}
      deepLink={deepLink}
    />
  )
}

/**
 * An app's provider is taken as it is. A calendar's must be in CALENDAR_PROVIDERS, where find also
 * returns it with the narrower type that the target requires.
 */
function findTarget({ provider }: McpResultSearch, isCalendar: boolean): OAuthFlowTarget | null {
  if (provider === undefined) return null
  if (!isCalendar) return { kind: 'app', provider }
  const calendarProvider = CALENDAR_PROVIDERS.find((name) => name === provider)
  return calendarProvider ? { kind: 'calendar', provider: calendarProvider } : null
}

/** The end of an authorisation for one of the user's own connectors. */
export function CustomMcpResultPage() {
  const search = parseMcpResultSearch(useSearch({ strict: false }))
  const deepLink = buildCustomMcpResultDeepLink(search.status, edition)
  return <ResultPage search={search} returnRoute="/ai/connectors" deepLink={deepLink} />
}

interface ResultPageProps {
  readonly search: McpResultSearch
  /** The backend knows nothing of the connection. */
  readonly isRefuted?: boolean
  /**
   * Navigation to it replaces the history entry, so that going back does not show the result and
   * report it again.
   */
  readonly returnRoute: string
  readonly deepLink: string
}

function ResultPage({ search, isRefuted = false, returnRoute, deepLink }: ResultPageProps) {
  const client = useQueryClient()
  const navigate = useNavigate()
  // Read once: the opener clears the marker when it has the result.
  const [opened] = useState(() => {
    // Without a marker, an opener alone still makes this an opened window. Its message then
    // carries no id, and the waiting flow takes it as a mere hint.
    const popupFlowId = readPopupFlowMarker(window, search.provider)?.id
    return { popupFlowId, isOpenedWindow: popupFlowId !== undefined || wasOpenedByPage() }
  })
  return (
    <McpResultContent
      {...opened}
      search={search}
      isRefuted={isRefuted}
      desktopReturnUrl={isDesktopClass() ? deepLink : undefined}
      onSuccess={() => void refreshAfterOAuthSuccess(client)}
      navigateToApps={() => void navigate({ href: returnRoute, replace: true })}
    />
  )
}
