import { useStore } from '#renderer/foundation/browser/use-store'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { pendingCaptcha } from './captcha-request'

const CaptchaDialog = lazyPiece(async () => (await import('./captcha-dialog')).CaptchaDialog)

/** Shows the captcha while a request of this page waits for one. */
export function CaptchaDialogHost() {
  const request = useStore(pendingCaptcha)
  return request !== null && <CaptchaDialog request={request} onClose={request.cancel} />
}
