import { missingCodeReload, missingCodeReloadToOpen } from '#renderer/messages/missing-code'
import { requestNetworkFailed } from '#renderer/messages/request-errors'
import { toastApi } from '#renderer/ui/toast-api'
import { canReloadPage } from './reload-page'

/** Tells the user why something that needs more of the page's code did not open. */
export async function explainMissingCode(): Promise<void> {
  const id = 'missing-code'
  if (!(await canReloadPage())) return toastApi.error(requestNetworkFailed(), { id })
  // A new version has other files, and those of this page are gone. Firefox also never asks again for one that failed.
  toastApi.info(missingCodeReloadToOpen(), { id, action: { label: missingCodeReload(), run: () => location.reload() } })
}
