import { appEnv } from '#renderer/foundation/env/app-env'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { startCrashReporting } from '#renderer/foundation/telemetry/start-crash-reporting'
import { findBackendCell } from '#shared/backend-api/cells'
import { getSentryRelease, releaseMetadata } from '#shared/identity/release-metadata'

/** Reports of core and pages carry the same release, and the environment of the backend that they work with. */
export function startPageCrashReporting(router: Parameters<typeof startCrashReporting>[0]): Promise<void> {
  const { version, backendCell } = getPlatform().env
  const isPackaged = isPackagedPage()
  const environment =
    findBackendCell(backendCell?.cellId ?? '')?.sentryEnvironment ??
    appEnv.sentryEnvironment ??
    releaseMetadata.sentryEnvironment
  return startCrashReporting(router, {
    dsn: isPackaged || appEnv.reportsFromDevelopment ? (appEnv.sentryDsn ?? releaseMetadata.sentryDsn) : '',
    environment: isPackaged ? environment : 'development',
    release: getSentryRelease('desktop', version),
  })
}

/** Packaged pages are served under the application's own scheme, development pages over plain HTTP. */
function isPackagedPage(): boolean {
  return location.protocol !== 'http:'
}
