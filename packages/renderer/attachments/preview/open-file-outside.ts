import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { fileOpenFailed } from '#renderer/messages/file-preview'
import { toastApi } from '#renderer/ui/toast-api'
import { openDocumentHandoff } from './document-handoff'
import type { PreviewFile } from './preview-file'

/** Another program cannot renew an expired URL, so it gets a fresh one where possible. */
export async function openFileOutside({ url, filename, refreshUrl }: PreviewFile): Promise<void> {
  const freshUrl = (await refreshUrl?.(new AbortController().signal, true).catch(() => url)) ?? url
  await openDocumentHandoff('', { url: freshUrl, filename }).catch((error: unknown) => {
    reportActionFailure(error, 'document-handoff')
    toastApi.error(fileOpenFailed())
  })
}
