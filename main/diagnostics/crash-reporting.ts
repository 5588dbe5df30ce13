import path from 'node:path'
import type { HostPlatform } from '#main/lib/host-platform'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { getSentryRelease, releaseMetadata } from '#shared/identity/release-metadata'
import type { CoreSentryOptions } from './core-sentry'
import { coreCrashClient } from './desktop-reporter'
import { resolveDesktopLogDirectory } from './log-files'

export interface CrashReportingOptions {
  readonly platform: Pick<HostPlatform, 'nativeOs' | 'isPackaged'>
  readonly backendCell: { readonly backendEnv: string; readonly sentryEnvironment: string }
  /** Whether an uncaught error should be ignored, such as a lost network connection. */
  isIgnoredFault(error: unknown): boolean
}

let isActive = false

function describeClient(
  { platform, backendCell, isIgnoredFault }: CrashReportingOptions,
  dsn: string,
): CoreSentryOptions {
  const { channel, flavor, edition, version } = releaseMetadata
  return {
    dsn,
    release: getSentryRelease('desktop', version),
    environment: platform.isPackaged ? backendCell.sentryEnvironment : 'development',
    channel,
    isPackaged: platform.isPackaged,
    tags: { platform: 'desktop', channel, flavor, edition, backend_env: backendCell.backendEnv },
    unsentReportPath: path.join(
      resolveDesktopLogDirectory(platform.nativeOs),
      `${desktopIdentity.bundleId}.unsent-report`,
    ),
    isIgnoredFault,
  }
}

/** Starts crash reporting when a DSN is set; without one the client is not even loaded. */
export async function initMainProcessSentry(options: CrashReportingOptions): Promise<void> {
  const { platform } = options
  const dsn = (!platform.isPackaged && process.env.TESSALOOM_SENTRY_DSN) || releaseMetadata.sentryDsn
  if (dsn === '' || !(platform.isPackaged || process.env.TESSALOOM_SENTRY_DEV === '1')) {
    coreCrashClient.provide(null)
    return
  }
  try {
    const { startCoreSentry } = await import('./core-sentry')
    const client = startCoreSentry(describeClient(options, dsn))
    isActive = true
    coreCrashClient.provide(client)
  } catch {
    // The application works without crash reporting.
    coreCrashClient.provide(null)
  }
}

export function isMainProcessSentryActive(): boolean {
  return isActive
}
