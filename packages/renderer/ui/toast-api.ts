import { Toast } from '@base-ui/react/toast'

/** The toasts of this page. `ToastProvider` shows them, whoever raised them. */
export const pageToasts = Toast.createToastManager()

interface ToastOptions {
  /** A toast with the id of one that is shown takes its place. */
  id?: string
  description?: string
}

type ToastType = 'success' | 'error' | 'info' | 'warning'

function show(type: ToastType) {
  return (title: string, { id, description }: ToastOptions = {}): void => {
    pageToasts.add({ type, title, description, ...(id !== undefined && { id }) })
  }
}

export const toastApi = {
  success: show('success'),
  error: show('error'),
  info: show('info'),
  warning: show('warning'),
}
