import { createRandomId } from '#renderer/foundation/platform/client-id'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { resolveAccountFileUrl } from '#renderer/markdown/file-urls/account-file-urls'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { isSafeHttpUrl } from '#shared/diagnostic-feedback/http-url'
import { fileExtensionOf } from '#shared/files/file-kind'
import { fileNameOfUrl } from '#shared/files/url-file-name'

export interface DocumentHandoffRequest {
  readonly url: string
  readonly fileId?: string
  readonly filename: string
  readonly extension?: string | null
}

/**
 * Opens a document in the system's default application. Any other file could be a program, so it is saved and shown in
 * its folder. No browser is given the address: every user of the computer could read it there, and the file with it.
 */
export async function openDocumentHandoff(token: string, request: DocumentHandoffRequest): Promise<void> {
  const safeUrl = isSafeHttpUrl(request.url)
  if (safeUrl === null) throw new Error('Invalid document URL')
  if (getPlatform().env.target !== 'desktop') return openWebLink(safeUrl)
  const downloads = getDesktopBridge()?.downloads
  if (downloads === undefined) throw new Error('Desktop document opening is unavailable')
  if (request.fileId && !token) throw new Error('Document access requires authentication')

  const url = request.fileId ? await resolveAccountFileUrl(token, request.fileId, undefined, true) : safeUrl
  const suggestedName = documentFileName(request)
  const download = { taskId: createRandomId(), url, suggestedName }
  const opening = unwrapIpcResult(await downloads.openDocument(download))
  const outcome = opening === 'unsupported' ? unwrapIpcResult(await downloads.save(download)) : opening
  if (outcome === 'saved') unwrapIpcResult(await downloads.reveal(download.taskId))
  if (outcome === 'failed') throw new Error('Document handoff failed')
}

/** The name with its extension, which a document's title may lack. */
export function documentFileName({ url, filename, extension }: DocumentHandoffRequest): string {
  const wanted = extension?.replace(/^\./, '').toLowerCase() || fileExtensionOf(fileNameOfUrl(url))
  return wanted === '' || filename.toLowerCase().endsWith(`.${wanted}`) ? filename : `${filename}.${wanted}`
}
