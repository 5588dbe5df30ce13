export const IDENTITY_PROVIDERS = ['google', 'apple', 'microsoft'] as const

export type IdentityProvider = (typeof IDENTITY_PROVIDERS)[number]

export interface AppEnv {
  readonly bundleId: string | undefined
  /** The service for users in mainland China, which is another one. */
  readonly mainlandUrl: string | undefined
  /** The product's web site. */
  readonly regionUrl: string | undefined
  readonly macDownloadUrl: string | undefined
  /** Offered for signing in. */
  readonly identityProviders: readonly IdentityProvider[]
  readonly isPhoneSignInEnabled: boolean
  /** Sends crash reports from development runs, too. */
  readonly reportsFromDevelopment: boolean
  readonly weChatAppId: string | undefined
  readonly weChatRedirectUri: string | undefined
}

export function readAppEnv(build: Readonly<Record<string, string | undefined>>): AppEnv {
  const offered: readonly string[] = build.VITE_AUTH_OPTION?.match(/\w+/g) ?? []
  return {
    bundleId: build.VITE_BUNDLE_ID || undefined,
    mainlandUrl: build.VITE_MAINLAND_URL || undefined,
    regionUrl: build.VITE_REGION_URL || undefined,
    macDownloadUrl: build.VITE_APP_MAC_DOWNLOAD_URL || undefined,
    identityProviders: IDENTITY_PROVIDERS.filter((provider) => offered.includes(provider)),
    isPhoneSignInEnabled: build.VITE_PHONE_LOGIN_ENABLED === 'true',
    reportsFromDevelopment: build.VITE_SENTRY_DEV_ENABLED === 'true',
    weChatAppId: build.VITE_WECHAT_APP_ID || undefined,
    weChatRedirectUri: build.VITE_WECHAT_REDIRECT_URI || undefined,
  }
}

/** Build settings from `.env`; an empty string counts as absent. Add a setting here once something reads it. */
export const appEnv = readAppEnv(import.meta.env)
