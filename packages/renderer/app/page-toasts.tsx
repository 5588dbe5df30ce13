import { ToastProvider } from '#renderer/ui/toast'

/** Shows the toasts that any part of the page raises. */
export function PageToasts() {
  return <ToastProvider>{null}</ToastProvider>
}
