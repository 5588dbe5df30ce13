import { searchPlaces } from '#shared/backend-api/calendar'
import type { ApiCall } from '#shared/backend-api/call'
import { startChannelBind } from '#shared/backend-api/channels'
import { API_CODE } from '#shared/backend-api/codes'
import * as connectors from '#shared/backend-api/connectors'
import { connectCalendarAccount } from '#shared/backend-api/external-calendars'
import { listMcpAccessKeys, resetMcpAccessKey, submitMcpConsent } from '#shared/backend-api/mcp-access'
import type { Route } from '../http/call-routes'
import { ApiRefusal } from '../http/refusals'

/** Answers without any of what only services on the internet have. */
const EMPTY_ANSWERS = new Map<ApiCall, unknown>([[searchPlaces, { places: [] }]])

const REFUSED: readonly ApiCall[] = [
  startChannelBind,
  connectors.listMcpApps,
  connectors.connectMcpApp,
  connectors.submitMcpCredentials,
  connectors.createCustomConnector,
  connectors.connectCustomConnector,
  connectCalendarAccount,
  listMcpAccessKeys,
  resetMcpAccessKey,
  submitMcpConsent,
]

/** On a user's own server, the accounts whose address begins like this are for trying everything out. */
export const isSampleAccount = (name: string): boolean => name.startsWith('demo')

/** The route as it is where those services are not played by this server. */
export function withoutServices(route: Route): Route {
  if (EMPTY_ANSWERS.has(route.call)) return { ...route, answer: () => EMPTY_ANSWERS.get(route.call) }
  if (!REFUSED.includes(route.call)) return route
  return {
    ...route,
    answer() {
      throw new ApiRefusal(API_CODE.notOffered, 'A server on your own machine cannot do this')
    },
  }
}
