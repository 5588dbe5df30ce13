/*
 * Shows the captcha in a dialog that is open for as long as it is mounted. Solving hands the token
 * to the request and closing cancels it; the dialog goes away when its parent stops rendering it.
 */
import * as m from '#renderer/messages/captcha'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { CaptchaChallengeView } from './captcha-challenge'
import type { CaptchaRequest } from './captcha-request'

export function CaptchaDialog({ request }: { request: CaptchaRequest }) {
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && request.cancel()}>
      <DialogContent className="max-w-96">
        <DialogHeader>
          <DialogTitle>{m.captchaTitle()}</DialogTitle>
          <DialogDescription>{m.captchaDescription()}</DialogDescription>
        </DialogHeader>
        <CaptchaChallengeView onSolved={request.solve} />
      </DialogContent>
    </Dialog>
  )
}
