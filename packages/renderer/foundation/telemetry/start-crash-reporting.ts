import type { RouteSource } from './event-normalizer'
import type { PageSentrySettings } from './init-sentry'
import { pageCrashClient } from './page-crash-client'

/** Loads the crash-reporting client once the page is on screen. Without an address nothing is loaded. */
export async function startCrashReporting(router: RouteSource, settings: PageSentrySettings): Promise<void> {
  try {
    if (settings.dsn === '') pageCrashClient.provide(null)
    else (await import('./init-sentry')).initSentry(router, settings)
  } catch {
    // The page works without crash reporting.
    pageCrashClient.provide(null)
  }
}
