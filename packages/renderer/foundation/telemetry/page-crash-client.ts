import type * as Sentry from '@sentry/browser'
import { createLateClient } from '#shared/diagnostic-feedback/late-client'

/** What the page uses of its crash-reporting client, which is loaded on demand. */
export type PageCrashClient = Pick<
  typeof Sentry,
  'addBreadcrumb' | 'captureFeedback' | 'getClient' | 'startInactiveSpan' | 'withScope'
>

export const pageCrashClient = createLateClient<PageCrashClient>()
