import type { AttachmentDetail } from '#shared/backend-api/note-detail'
import { fileKindOf } from '#shared/files/file-kind'
import { fileNameOfUrl } from '#shared/files/url-file-name'
import type { Attached } from './note-dto'
import { firstText } from './stored-json'

interface AttachmentRef {
  readonly id: string
  readonly url?: string
  readonly fileExt?: string
  readonly mimeType?: string
  readonly fileSize?: number
  readonly name?: string
  readonly title?: string
}

export interface AttachmentIndexEntry extends AttachmentRef {
  readonly type?: string
  readonly createTime?: string
  readonly order: number
}

/** A note's attached files by id. */
export type AttachmentIndex = ReadonlyMap<string, AttachmentIndexEntry>

export function buildAttachmentIndex(details: readonly AttachmentDetail[] = []): AttachmentIndex {
  const index = new Map<string, AttachmentIndexEntry>()
  details.forEach((detail, order) => {
    const id = firstText(detail.id, detail.fileId, detail.file_id, detail.documentId, detail.document_id)
    if (id === undefined) return
    index.set(id, {
      id,
      order,
      type: firstText(detail.type),
      url: firstText(detail.url, detail.fileUrl, detail.file_url),
      fileExt: firstText(detail.fileExt, detail.file_ext),
      mimeType: firstText(detail.mimeType, detail.mime_type),
      fileSize: detail.fileSize ?? detail.file_size,
      name: detail.name,
      title: detail.title,
      createTime: detail.createTime,
    })
  })
  return index
}

export function attachedOf(entry: AttachmentIndexEntry | undefined): Attached {
  if (entry === undefined) return {}
  return { attachmentOrder: entry.order, deleteHandle: { fileId: entry.id, ...(entry.type && { type: entry.type }) } }
}

/** For texts that name a file by its id: completes the reference from the index. Null when neither knows a URL. */
export function resolveAttachmentRef(
  ref: AttachmentRef,
  index: AttachmentIndex,
): (AttachmentRef & { readonly url: string; readonly type: 'image' | 'audio' | 'document' }) | null {
  const entry = index.get(ref.id)
  const url = firstText(ref.url, entry?.url)
  if (url === undefined) return null
  const fileExt = firstText(ref.fileExt, entry?.fileExt)
  const mimeType = firstText(ref.mimeType, entry?.mimeType)
  const kind = fileKindOf(fileExt ? `file.${fileExt}` : fileNameOfUrl(url), mimeType)
  const type = [entry?.type, kind].find((candidate) => candidate === 'image' || candidate === 'audio') ?? 'document'
  return { ...ref, type, url, fileExt, mimeType, fileSize: ref.fileSize ?? entry?.fileSize }
}
