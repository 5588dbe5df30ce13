import { appEnv } from '../env/app-env'
import { getPlatform } from '../platform/platform'

export type AppDownloadPrompt = 'ios-app' | 'mac-client'

interface DownloadSituation {
  isDesktopApp: boolean
  isWebKit: boolean
  isIosLike: boolean
  hasMacDownloadUrl: boolean
}

export function isWebKitBrowser(): boolean {
  return navigator.vendor.includes('Apple Computer')
}

export function isIosLikeDevice(): boolean {
  // A tablet that asks for desktop pages calls itself a Mac, but no Mac has a touch screen.
  const isTouchMac = navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1
  return isTouchMac || /iPad|iPhone|iPod/.test(navigator.userAgent)
}

/** Which application to offer in a browser that cannot record reliably. */
export function pickAppDownloadPrompt(situation: DownloadSituation): AppDownloadPrompt | null {
  if (situation.isDesktopApp || !situation.isWebKit) return null
  if (situation.isIosLike) return 'ios-app'
  return situation.hasMacDownloadUrl ? 'mac-client' : null
}

/** What this page offers to download; null in the application and in a browser that records well. */
export function getAppDownloadPrompt(): AppDownloadPrompt | null {
  return pickAppDownloadPrompt({
    isDesktopApp: getPlatform().env.target === 'desktop',
    isWebKit: isWebKitBrowser(),
    isIosLike: isIosLikeDevice(),
    hasMacDownloadUrl: appEnv.macDownloadUrl !== undefined,
  })
}

export function shouldOfferAppDownload(): boolean {
  return getAppDownloadPrompt() !== null
}

/** Where that application is; absent where the build names no address. */
export function getAppDownloadUrl(prompt: AppDownloadPrompt | null = getAppDownloadPrompt()): string | undefined {
  return prompt === 'ios-app' ? appEnv.iosStoreUrl : appEnv.macDownloadUrl
}
