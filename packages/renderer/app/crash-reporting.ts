import { getPlatform } from '#renderer/foundation/platform/platform'
import { startCrashReporting } from '#renderer/foundation/telemetry/start-crash-reporting'
import { findBackendCell } from '#shared/backend-api/cells'
import { getSentryRelease, releaseMetadata } from '#shared/identity/release-metadata'

/** Reports of core and pages carry the same release, and the environment of the backend that they work with. */
export function startPageCrashReporting(router: Parameters<typeof startCrashReporting>[0]): Promise<void> {
  const { version, backendCell } = getPlatform().env
  return startCrashReporting(router, {
    dsn: releaseMetadata.sentryDsn,
    environment: findBackendCell(backendCell?.cellId ?? '')?.sentryEnvironment ?? releaseMetadata.sentryEnvironment,
    release: getSentryRelease('desktop', version),
  })
}
