import { appEnv } from './app-env'

type ClientPlatform = 'ios' | 'android' | 'desktop'

export interface MobilePlatform {
  readonly platform: ClientPlatform
  readonly isIOS: boolean
  readonly isAndroid: boolean
  readonly isMobile: boolean
  readonly isDesktop: boolean
  readonly userAgent: string
}

export function detectMobilePlatform(userAgent = globalThis.navigator?.userAgent ?? ''): MobilePlatform {
  const isIOS = /iphone|ipad|ipod/i.test(userAgent)
  const isAndroid = !isIOS && /android/i.test(userAgent)
  const isMobile = isIOS || isAndroid
  const platform = isIOS ? 'ios' : isAndroid ? 'android' : 'desktop'
  return { platform, isIOS, isAndroid, isMobile, isDesktop: !isMobile, userAgent }
}

/** For pages that lead a phone to its application. Empty for a desktop computer and where there is no such address. */
export function appStoreUrlFor(platform: ClientPlatform): string {
  const urls = { ios: appEnv.iosStoreUrl, android: appEnv.androidStoreUrl, desktop: undefined }
  return urls[platform] ?? ''
}
