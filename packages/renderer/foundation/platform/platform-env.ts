import { FLAVORS } from '#shared/identity/flavors'
import { getPlatform, type PlatformEnv } from './platform'

/** The page's environment never changes, so nothing is subscribed to. */
export function usePlatformEnv(): PlatformEnv {
  return getPlatform().env
}

export function useIsDesktop(): boolean {
  return usePlatformEnv().target === 'desktop'
}

export function isMacDesktop({ target, os }: PlatformEnv): boolean {
  return target === 'desktop' && os === 'mac'
}

export function useIsMacDesktop(): boolean {
  return isMacDesktop(usePlatformEnv())
}

/** For texts that name keys: also true in a browser on a Mac. */
export function useIsMac(): boolean {
  return usePlatformEnv().os === 'mac'
}

/** An internal flavor, or the application run from a checkout: packaged pages come under its own scheme. */
export function isInternalBuild({ target, flavor }: PlatformEnv): boolean {
  const visibility = Object.values(FLAVORS).find((known) => known.flavor === flavor)?.releaseVisibility
  return target === 'desktop' && (visibility === 'internal' || location.protocol === 'http:')
}
