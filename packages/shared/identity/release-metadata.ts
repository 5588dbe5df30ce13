import { type BackendEnv, type Edition, findBackendCell } from '../backend-api/cells'
import { FLAVORS, type FlavorName } from './flavors'
import release from './release.json'

/** What this build was made as; `release.json` is the one place to change it. */
export interface ReleaseMetadata {
  readonly flavor: FlavorName
  readonly channel: FlavorName
  readonly edition: Edition
  readonly backendEnv: BackendEnv
  readonly displayName: string
  readonly version: string
  readonly apiBaseUrl: string
  readonly devApiBaseUrl: string
  readonly updateBaseUrl: string
  readonly publicReleaseUrl: string
  readonly updatesEnabled: boolean
  /** Where fault reports go; empty sends none. */
  readonly sentryDsn: string
  readonly sentryEnvironment: 'production' | 'development'
  /** Whether the ring's sound is recognised while it is captured. */
  readonly ringStreamingAsrEnabled: boolean
  readonly signed: boolean
}

function describeRelease(): ReleaseMetadata {
  const flavor = FLAVORS[release.flavor as FlavorName]
  const edition = release.edition as Edition
  const backendEnv = release.backendEnv as BackendEnv
  const cell = findBackendCell(`${edition}-${backendEnv}`)
  if (cell === null) throw new Error(`No backend serves ${edition}-${backendEnv}`)
  return {
    flavor: flavor.flavor,
    channel: flavor.channel,
    edition,
    backendEnv,
    displayName: flavor.displayName,
    version: release.version,
    apiBaseUrl: cell.apiBaseUrl,
    devApiBaseUrl: cell.apiBaseUrl,
    updateBaseUrl: `https://updates.tessaloom.invalid/desktop/${flavor.channel}/darwin/arm64`,
    publicReleaseUrl: `https://www.tessaloom.invalid/releases/${release.version}`,
    updatesEnabled: true,
    sentryDsn: release.sentryDsn,
    sentryEnvironment: cell.sentryEnvironment,
    ringStreamingAsrEnabled: true,
    signed: release.signed,
  }
}

export const releaseMetadata: ReleaseMetadata = describeRelease()

/** Names the release in fault reports; core and pages of one build share it. */
export function getSentryRelease(target: 'desktop', version: string): string {
  return `tessaloom-${target}@${version}`
}
