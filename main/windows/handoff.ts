import type { App } from 'electron'
import type { HostPlatform } from '#main/lib/host-platform'
import type { DesktopReporter } from '#main/lib/reporter'
import type { Edition } from '#shared/backend-api/cells'
import { HOSTED_ORIGIN_BY_CELL } from '#shared/identity/hosts'
// Also the source of NSUserActivityTypes in the application's Info.plist.
import { activityTypes } from './desktop-handoff.json'
import { contentTargetFromRoute } from './window-route'

const CONTENT_ID = /^[A-Za-z0-9_-]{1,128}$/

/** The name of the id in an activity's user info, and where the content is shown. */
const CONTENT_BY_ACTIVITY: Readonly<Record<string, { readonly idField: string; readonly area: string }>> = {
  [activityTypes.noteDetail]: { idField: 'noteId', area: '/boards/' },
  [activityTypes.askAiSession]: { idField: 'sessionId', area: '/ai/' },
}

/** Whether an activity's web address is on the product's own site, or absent. */
function isOwnWebpage(address: unknown, edition: Edition): boolean {
  if (address === undefined || address === null || address === '') return true
  if (typeof address !== 'string' || !URL.canParse(address)) return false
  const { origin, username, password } = new URL(address)
  return origin === HOSTED_ORIGIN_BY_CELL[edition === 'us' ? 'us-prod' : 'cn-prod'] && username + password === ''
}

/** The route of an activity that the user continues from another device; null for one that is not ours. */
export function resolveHandoffRoute(
  type: string,
  userInfo: unknown,
  webpageUrl: unknown,
  edition: Edition,
): string | null {
  const content = Object.hasOwn(CONTENT_BY_ACTIVITY, type) ? CONTENT_BY_ACTIVITY[type] : undefined
  if (content === undefined || typeof userInfo !== 'object' || userInfo === null) return null
  const id: unknown = Object.entries(userInfo).find(([field]) => field === content.idField)?.[1]
  if (typeof id !== 'string' || !CONTENT_ID.test(id)) return null
  const route = content.area + id
  // Some pages of the chat area have the form of a chat's address.
  return contentTargetFromRoute(route) !== null && isOwnWebpage(webpageUrl, edition) ? route : null
}

export interface HandoffOptions {
  readonly app: Pick<App, 'on'>
  readonly platform: Pick<HostPlatform, 'os'>
  readonly edition: Edition
  readonly reporter: Pick<DesktopReporter, 'reportDesktopWarning'>
  open(route: string): void
  showError(): void
}

/** Continues what the user was reading on another of their devices. Only macOS offers this. */
export function registerHandoff({ app, platform, edition, reporter, open, showError }: HandoffOptions): void {
  if (platform.os !== 'mac') return
  app.on('continue-activity', (event, type, userInfo, details) => {
    const route = resolveHandoffRoute(type, userInfo, details?.webpageURL, edition)
    if (route === null) return
    event.preventDefault()
    open(route)
  })
  app.on('continue-activity-error', (_, type) => {
    if (!Object.hasOwn(CONTENT_BY_ACTIVITY, type)) return
    reporter.reportDesktopWarning('Handoff continuation failed', { kind: 'handoff', key: ['continuation'] })
    showError()
  })
}
