import { lazy, Suspense } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { pendingCaptcha } from './captcha-request'

const CaptchaDialog = lazy(async () => ({ default: (await import('./captcha-dialog')).CaptchaDialog }))

/** Shows the captcha while a request of this page waits for one. */
export function CaptchaDialogHost() {
  const request = useStore(pendingCaptcha)
  return <Suspense>{request !== null && <CaptchaDialog request={request} />}</Suspense>
}
