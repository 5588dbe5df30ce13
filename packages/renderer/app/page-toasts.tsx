import { useEffect } from 'react'
import { subscribeAuthChange } from '#renderer/foundation/session/session'
import { useLocale } from '#renderer/messages/locale'
import { ToastProvider } from '#renderer/ui/toast'
import { pageToasts } from '#renderer/ui/toast-api'

/** Shows the toasts that any part of the page raises. They name what is the user's own, so they end with the session. */
export function PageToasts() {
  useLocale()
  useEffect(() => subscribeAuthChange(() => pageToasts.close()), [])
  return <ToastProvider>{null}</ToastProvider>
}
