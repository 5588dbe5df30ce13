export type FlavorName = 'stable' | 'canary' | 'hotfix-preview'

export interface Flavor {
  readonly flavor: FlavorName
  readonly channel: FlavorName
  readonly displayName: string
  readonly bundleId: string
  readonly windowsAppUserModelId: string
  readonly keychainService: string
  readonly keychainAccount: string
  readonly packagedUserDataDirName: string
  readonly devUserDataDirName: string
  readonly sessionDataDirName: string
  readonly artifactNamePrefix: string
  readonly releaseLabel: string
  /** Internal builds may switch their backend and have every labs feature on. */
  readonly releaseVisibility: 'public' | 'internal'
}

const common = { keychainAccount: 'auth-token', devUserDataDirName: 'tessaLoom Dev', sessionDataDirName: 'Session' }

export const FLAVORS: Readonly<Record<FlavorName, Flavor>> = {
  stable: {
    ...common,
    flavor: 'stable',
    channel: 'stable',
    displayName: 'tessaLoom',
    bundleId: 'com.qzm.tessaloom',
    windowsAppUserModelId: 'com.qzm.tessaloom',
    keychainService: 'com.qzm.tessaloom.auth',
    packagedUserDataDirName: 'tessaLoom',
    artifactNamePrefix: 'tessaLoom',
    releaseLabel: 'Stable',
    releaseVisibility: 'public',
  },
  canary: {
    ...common,
    flavor: 'canary',
    channel: 'canary',
    displayName: 'tessaLoom Canary',
    bundleId: 'com.qzm.tessaloom.canary',
    windowsAppUserModelId: 'com.qzm.tessaloom.canary',
    keychainService: 'com.qzm.tessaloom.canary.auth',
    packagedUserDataDirName: 'tessaLoom Canary',
    artifactNamePrefix: 'tessaLoom-canary',
    releaseLabel: 'Canary',
    releaseVisibility: 'internal',
  },
  'hotfix-preview': {
    ...common,
    flavor: 'hotfix-preview',
    channel: 'hotfix-preview',
    displayName: 'tessaLoom Hotfix',
    bundleId: 'com.qzm.tessaloom.hotfix',
    windowsAppUserModelId: 'com.qzm.tessaloom.hotfix',
    keychainService: 'com.qzm.tessaloom.hotfix.auth',
    packagedUserDataDirName: 'tessaLoom Hotfix',
    artifactNamePrefix: 'tessaLoom-hotfix',
    releaseLabel: 'Hotfix Preview',
    releaseVisibility: 'internal',
  },
}
