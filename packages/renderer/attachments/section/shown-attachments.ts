import type { AttachmentCard, FileCard } from '#renderer/data/notes/model/note'
import type { FileUrlResolver } from '#renderer/markdown/file-urls/account-file-urls'
import { attachmentRecording } from '#renderer/messages/attachments'
import { noteImageLabel } from '#renderer/messages/note-page'
import { fileNameOfUrl } from '#shared/files/url-file-name'
import type { FileDownload } from '../download-file'
import type { ImagePreviewItem } from '../image-viewer/use-image-viewer-session'
import { documentFileName } from '../preview/document-handoff'
import type { AttachmentEntry } from './attachment-order'

/** An entry with what the strip and the grid say about it. */
export type ShownAttachment = AttachmentEntry & { readonly label: string; readonly download: FileDownload | null }

export function describeAttachments(
  entries: readonly AttachmentEntry[],
  audioUrls: ReadonlyMap<string, string>,
  resolveUrl: FileUrlResolver | undefined,
): ShownAttachment[] {
  const images = entries.filter(({ kind }) => kind === 'image')
  return entries.map((entry) => {
    const fileId = entry.kind === 'image' ? entry.item.fileId : entry.item.deleteHandle?.fileId
    const refreshUrl =
      fileId && resolveUrl ? (signal: AbortSignal, force: boolean) => resolveUrl(fileId, signal, force) : undefined
    const label =
      entry.kind === 'image'
        ? noteImageLabel({ number: images.indexOf(entry) + 1 })
        : entry.item.title || attachmentRecording()
    const file =
      entry.kind === 'image'
        ? { url: entry.item.url, name: fileNameOfUrl(entry.item.url) || label }
        : fileOf(entry.item, label, audioUrls)
    return { ...entry, label, download: file?.url ? { ...file, refreshUrl } : null }
  })
}

export function toViewerItems(attachments: readonly ShownAttachment[]): ImagePreviewItem[] {
  return attachments.flatMap(({ kind, id, item, label, download }) =>
    kind === 'image'
      ? { id, src: item.url, alt: label, fileId: item.fileId, download: { name: download?.name ?? label } }
      : [],
  )
}

export function fileNameOfCard({ url, title, fileExt }: FileCard): string {
  return documentFileName({ url, filename: title, extension: fileExt })
}

function fileOf(card: AttachmentCard, label: string, audioUrls: ReadonlyMap<string, string>) {
  if (card.kind === 'file') return { url: card.url, name: fileNameOfCard(card) }
  return card.kind === 'record' ? { url: audioUrls.get(card.audioId) ?? '', name: label } : null
}
