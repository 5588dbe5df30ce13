import type { QueryClient } from '@tanstack/react-query'
import { fetchNoteSnapshot } from '#renderer/data/notes/note-fetches'
import { addAttachments, deleteAttachments, noteWriteSource } from '#renderer/data/notes/note-writes'
import { uploadFile } from '#renderer/data/notes/upload-file'
import { fetchFileUrls } from '#renderer/markdown/file-urls/fetch-file-urls'

interface MarkerImageAsset {
  readonly fileId: string
  url: string | null
  /** `shared`: the note held the file already. `owned`: this upload attached it. */
  binding: 'unbound' | 'shared' | 'owned'
}

export interface MarkerImageFiles {
  /** Uploads the image and attaches it to the note. A second call with the same file continues where the first failed. */
  upload(file: File, isCurrent: () => boolean): Promise<{ readonly fileId: string; readonly url: string }>
  /** Takes the files out of the note, except one that it held before it was uploaded here. */
  remove(fileIds: readonly string[]): Promise<void>
}

export function createMarkerImageFiles(
  queryClient: QueryClient,
  { token, noteId }: { token: string; noteId: string },
): MarkerImageFiles {
  const cache = new Map<File, MarkerImageAsset>()

  async function bind(asset: MarkerImageAsset, isCurrent: () => boolean): Promise<void> {
    const { attachmentIds } = await fetchNoteSnapshot(noteId, token)
    if (!isCurrent()) return
    const isHeld = attachmentIds.has(asset.fileId)
    if (!isHeld) {
      await addAttachments(token, {
        noteId,
        source: noteWriteSource(),
        fileParams: [{ fileId: asset.fileId, type: 'image' }],
      })
    }
    asset.binding = isHeld ? 'shared' : 'owned'
  }

  return {
    async upload(file, isCurrent) {
      if (!file.type.startsWith('image/')) throw new Error('Marker image is not editable')
      const asset = cache.get(file) ?? {
        ...(await uploadFile(token, file, 'image', undefined, { queryClient })),
        binding: 'unbound',
      }
      cache.set(file, asset)
      const { fileId } = asset
      const url = asset.url || (await fetchFileUrls(token, [fileId])).urls.get(fileId)
      if (!url) throw new Error('Marker image URL unavailable')
      asset.url = url
      if (asset.binding === 'unbound' && isCurrent()) await bind(asset, isCurrent)
      return { fileId, url }
    },

    async remove(fileIds) {
      const shared = [...cache.values()].flatMap(({ binding, fileId }) => (binding === 'shared' ? fileId : []))
      const removed = fileIds.filter((fileId) => !shared.includes(fileId))
      if (removed.length === 0) return
      await deleteAttachments(token, { noteId, fileParams: removed.map((fileId) => ({ fileId, type: 'image' })) })
      for (const [file, { fileId }] of cache) if (removed.includes(fileId)) cache.delete(file)
    },
  }
}
