import { Outlet, useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { CaptchaDialogHost } from '#renderer/auth/captcha-dialog-host'
import { isForgedWeChatCallback } from '#renderer/auth/wechat/sign-in-mark'
import { isIosLikeDevice } from '#renderer/foundation/browser/app-download'
import { lazyPart } from '#renderer/foundation/errors/lazy-part'
import { usePlatformEnv } from '#renderer/foundation/platform/platform-env'
import { useDeepLinkNavigation } from '#renderer/foundation/routing/deep-link-navigation'
import { AuthStorageListener } from '#renderer/foundation/session/auth-storage-listener'
import { NativeThemeSync } from '#renderer/foundation/theme/native-theme-sync'

const NativeMenus = lazyPart(async () => (await import('./native-menus')).NativeMenus)
const PageToasts = lazyPart(async () => (await import('./page-toasts')).PageToasts)

/** Wraps the screen of every route. Overlay windows get only their screen. */
export function RootDocument() {
  useRootPlatform()
  const isOverlay = document.documentElement.hasAttribute('data-overlay')
  return (
    <>
      <Outlet />
      {!isOverlay && <PageServices />}
    </>
  )
}

function PageServices() {
  useDeepLinkNavigation(useRouter(), isForgedWeChatCallback)
  return (
    <>
      <AuthStorageListener />
      <NativeThemeSync />
      <CaptchaDialogHost />
      <PageToasts />
      <NativeMenus />
    </>
  )
}

/** Tells style sheets where the page runs. */
function useRootPlatform(): void {
  const { target, os } = usePlatformEnv()
  useEffect(() => {
    const { dataset } = document.documentElement
    dataset.platformTarget = target
    dataset.platformOs = os
    if (isIosLikeDevice()) dataset.platformIos = 'true'
  }, [target, os])
}
