const IDENTITY_PROVIDERS = ['google', 'apple', 'microsoft'] as const

export type IdentityProvider = (typeof IDENTITY_PROVIDERS)[number]

type BuildSettings = Readonly<Record<string, string | boolean | undefined>>

const isUrl = (text: string) => URL.canParse(text)
const isFlag = (text: string) => text === 'true' || text === 'false'
const isSentryEnvironment = (text: string) => text === 'production' || text === 'development'

/** An empty text counts as absent, and so does an invalid one: no page fails for one wrong address. */
export function readAppEnv(build: BuildSettings) {
  function read(name: string, isValid: (text: string) => boolean = () => true): string | undefined {
    const text = build[name]
    if (typeof text !== 'string' || text === '') return undefined
    if (isValid(text)) return text
    console.error(`The build setting ${name} is invalid and therefore ignored`)
    return undefined
  }
  const offered: readonly string[] = read('VITE_AUTH_OPTION')?.match(/\w+/g) ?? []

  return {
    /** The API that pages without a core call; by default it is at their own origin. */
    apiUrl: read('VITE_API_URL', isUrl)?.replace(/\/+$/, ''),
    /** Where other programs reach the user's notes over MCP. */
    mcpServerUrl: read('VITE_MCP_SERVER_URL', isUrl),
    /** Returns the icon of a web site; without it, none is asked for. */
    faviconServiceUrl: read('VITE_FAVICON_SERVICE_URL', isUrl),
    bundleId: read('VITE_BUNDLE_ID'),
    version: read('VITE_APP_VERSION') ?? '0.0.0',

    /** The service for users in mainland China, which is another one. */
    mainlandUrl: read('VITE_MAINLAND_URL', isUrl),
    /** The product's web site. */
    regionUrl: read('VITE_REGION_URL', isUrl),
    /** Opens a shared note in the application. */
    deepLinkUrl: read('VITE_APP_DEEPLINK_URL', isUrl),
    iosStoreUrl: read('VITE_APP_IOS_STORE_URL', isUrl),
    androidStoreUrl: read('VITE_APP_ANDROID_STORE_URL', isUrl),
    macDownloadUrl: read('VITE_APP_MAC_DOWNLOAD_URL', isUrl),

    /** Offered for signing in. */
    identityProviders: IDENTITY_PROVIDERS.filter((provider) => offered.includes(provider)),
    isPhoneSignInEnabled: read('VITE_PHONE_LOGIN_ENABLED') === 'true',
    weChatAppId: read('VITE_WECHAT_APP_ID'),
    weChatRedirectUri: read('VITE_WECHAT_REDIRECT_URI', isUrl),
    weChatState: read('VITE_WECHAT_STATE'),
    googleClientId: read('VITE_GOOGLE_CLIENT_ID'),

    /** The hosted service in whose popup browser users sign in with a provider. It also counts visits. */
    identityService: {
      apiKey: read('VITE_FIREBASE_API_KEY'),
      authDomain: read('VITE_FIREBASE_AUTH_DOMAIN'),
      projectId: read('VITE_FIREBASE_PROJECT_ID'),
      storageBucket: read('VITE_FIREBASE_STORAGE_BUCKET'),
      messagingSenderId: read('VITE_FIREBASE_MESSAGING_SENDER_ID'),
      appId: read('VITE_FIREBASE_APP_ID'),
      measurementId: read('VITE_FIREBASE_MEASUREMENT_ID'),
    },
    hasDevelopmentAnalytics: read('VITE_ANALYTICS_DEV_ENABLED', isFlag) === 'true',

    sentryDsn: read('VITE_SENTRY_DSN', isUrl),
    sentryEnvironment: read('VITE_SENTRY_ENVIRONMENT', isSentryEnvironment),
    sentryOrg: read('VITE_SENTRY_ORG'),
    sentryProject: read('VITE_SENTRY_PROJECT'),
    /** Sends crash reports from development runs, too. */
    reportsFromDevelopment: read('VITE_SENTRY_DEV_ENABLED', isFlag) === 'true',
  }
}

/** The settings in `.env` that the pages were built with. */
export const appEnv = readAppEnv(import.meta.env ?? {})
