import type { Edition } from '../backend-api/cells'
import { FLAVORS, type Flavor } from './flavors'
import { releaseMetadata } from './release-metadata'

/** How this build presents itself to the operating system. */
export interface DesktopIdentity extends Flavor {
  readonly edition: Edition
  /** The scheme of deep links, sign-in callbacks and packaged pages. */
  readonly protocol: 'tessaloom' | 'tessaloom-global'
  readonly packageName: string
  readonly helperBundleId: string
}

/** The us edition can be installed beside a cn one, so every identifier that must not collide gets a suffix. */
function markGlobal(flavor: Flavor): Flavor {
  const bundleId = `${flavor.bundleId}.global`
  return {
    ...flavor,
    bundleId,
    windowsAppUserModelId: bundleId,
    keychainService: `${bundleId}.auth`,
    packagedUserDataDirName: `${flavor.packagedUserDataDirName} Global`,
    devUserDataDirName: `${flavor.devUserDataDirName} Global`,
    artifactNamePrefix: `${flavor.artifactNamePrefix}-global`,
  }
}

function createDesktopIdentity(flavor: Flavor, edition: Edition): DesktopIdentity {
  const marked = edition === 'us' ? markGlobal(flavor) : flavor
  return {
    ...marked,
    edition,
    protocol: edition === 'us' ? 'tessaloom-global' : 'tessaloom',
    packageName: 'tessaLoom',
    helperBundleId: `${marked.bundleId}.helper`,
  }
}

export const desktopIdentity: DesktopIdentity = createDesktopIdentity(
  FLAVORS[releaseMetadata.flavor],
  releaseMetadata.edition,
)
