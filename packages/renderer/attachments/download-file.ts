import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { downloadUrlToFile } from '#renderer/markdown/file-urls/download-url-to-file'
import type { FileUrlRefresher } from '#renderer/markdown/file-urls/use-file-content'
import { downloadFailed } from '#renderer/messages/file-preview'
import { toastApi } from '#renderer/ui/toast-api'

export interface FileDownload {
  readonly url: string
  readonly name: string
  readonly refreshUrl?: FileUrlRefresher
}

/** Asks where to save the file and shows a toast when that fails. Cancelling the dialog shows nothing. */
export function downloadFile({ url, name, refreshUrl }: FileDownload): void {
  downloadUrlToFile(url, name, undefined, { refreshUrl }).catch((error: unknown) => {
    if (!isAbortError(error)) toastApi.error(downloadFailed())
  })
}
