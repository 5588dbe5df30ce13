import { toServerLanguageTag } from '#shared/identity/locale-names'
import type { ClientMeta } from './client-meta'

const RELEASE_VERSION = /^(\d+)\.(\d+)\.(\d+)(?:-[\dA-Za-z.-]+)?$/

export interface BackendRequestIdentity {
  readonly authToken: string
  readonly clientId?: string | null
  readonly clientMeta?: ClientMeta
}

/** The headers of every request that voice input makes to the backend. */
export function buildBackendRequestHeaders(identity: BackendRequestIdentity): Record<string, string> {
  const { authToken, clientId, clientMeta } = identity
  return {
    ...(clientMeta && buildClientMetaHeaders(clientMeta)),
    'x-access-token': authToken,
    ...(clientId && { 'x-client-id': clientId }),
    'x-platform': 'desktop',
  }
}

/** Describes the running application to the backend. */
export function buildClientMetaHeaders({ appLocale, appVersion, osVersion }: ClientMeta): Record<string, string> {
  const buildVersion = toBuildVersion(appVersion)
  return {
    'x-language': toServerLanguageTag(appLocale),
    'X-App-Version': appVersion,
    ...(buildVersion !== null && { 'X-Build-Version': String(buildVersion) }),
    'X-OS-Version': osVersion,
  }
}

/** 1.2.3 is build 1020300. Null for a version that is not a release. */
function toBuildVersion(version: string): number | null {
  const match = RELEASE_VERSION.exec(version.trim())
  if (match === null) return null
  const [major = 0, minor = 0, patch = 0] = match.slice(1, 4).map(Number)
  const build = major * 1_000_000 + minor * 10_000 + patch * 100
  return minor <= 99 && patch <= 99 && Number.isSafeInteger(build) ? build : null
}
