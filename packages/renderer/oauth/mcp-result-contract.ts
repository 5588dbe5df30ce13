/*
 * Defines how the result page's address is read and how the deep links back to the application are
 * written. The query is validated first; its target and provider then tell a calendar from a
 * connector, and its reason picks the message.
 */
import { z } from 'zod'
import * as m from '#renderer/messages/oauth'
import type { Edition } from '#shared/backend-api/cells'

const CALENDAR_PROVIDERS = ['google', 'outlook']

/**
 * An unknown target is dropped by its catch and the rest survives, whereas an unknown status fails
 * the whole query.
 */
const resultSearchSchema = z.object({
  status: z.enum(['success', 'fail']),
  reason: z.string().optional(),
  provider: z.string().optional(),
  target: z.enum(['calendar_account', 'calendar', 'connectors']).optional().catch(undefined),
})

/** The query with which an authorisation ends on the result page. */
export type McpResultSearch = z.infer<typeof resultSearchSchema>
export type OAuthResultStatus = McpResultSearch['status']

export function parseMcpResultSearch(search: unknown): McpResultSearch {
  return resultSearchSchema.safeParse(search).data ?? { status: 'fail', reason: 'unknown' }
}

export function isCalendarResultTarget({ target, provider }: Pick<McpResultSearch, 'target' | 'provider'>): boolean {
  // A given target outweighs the provider: 'connectors' with 'google' is no calendar.
  if (target !== undefined) return target !== 'connectors'
  return provider !== undefined && CALENDAR_PROVIDERS.includes(provider)
}

// The first match counts.
const REASON_MESSAGES = {
  access_denied: m.oauthAccessDenied,
  invalid_state: m.oauthInvalidState,
  missing_code: m.oauthMissingCode,
  exchange_failed: m.oauthExchangeFailed,
  missing_identity: m.oauthMissingIdentity,
}

/** A reason can have the service in front, as in "google_access_denied". */
export function mcpResultReasonMessage(reason = ''): string {
  // The underscore counts: 'google_access_denied' finds access_denied, while 'denied' finds
  // nothing and gets the general message.
  const known = Object.entries(REASON_MESSAGES).find(([key]) => reason === key || reason.endsWith(`_${key}`))
  return (known?.[1] ?? m.oauthUnknownReason)()
}

function deepLinkTo(path: string, status: OAuthResultStatus, edition: Edition): string {
  return `${edition === 'cn' ? 'tessaloom' : 'tessaloom-global'}://app${path}?status=${status}`
}

/** The link by which the system browser returns to the application. */
export function buildMcpResultDeepLink(
  status: OAuthResultStatus,
  edition: Edition = 'cn',
  target: NonNullable<McpResultSearch['target']> = 'connectors',
): string {
  // Only 'calendar' is written out. 'calendar_account' yields the same link as 'connectors', so a
  // caller that wants the calendar passes 'calendar'.
  return deepLinkTo('/mcp/result', status, edition) + (target === 'calendar' ? '&target=calendar' : '')
}

export function buildCustomMcpResultDeepLink(status: OAuthResultStatus, edition: Edition): string {
  return deepLinkTo('/custom-mcp/result', status, edition)
}
