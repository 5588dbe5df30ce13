import { type AttachmentSizeLimits, FOLDER_TYPE, uploadRules } from '#renderer/data/notes/upload-rules'
import { extensionsOfMimeType } from '#shared/files/file-kind'
import { classifyDroppedFile } from './classify-dropped-file'

export interface DraggedContent {
  readonly files: Iterable<File>
  readonly items: Iterable<Pick<DataTransferItem, 'kind' | 'type'>>
}

/** True when a note could take none of the files. During a drag only their types are known. */
export function isDropUnsupported(limits: AttachmentSizeLimits, content: DraggedContent): boolean {
  const files = [...content.files]
  if (files.length > 0) return files.every((file) => isFileRejected(limits, file))
  const items = [...content.items].filter(({ kind }) => kind === 'file')
  return items.length > 0 && items.every(({ type }) => isTypeRejected(limits, type))
}

/** A folder comes as a file that is not there when it is read. Its type then says what it is. */
export function markFolders(files: Iterable<File>): Promise<File[]> {
  return Promise.all(
    [...files].map(async (file) => {
      if (file.type !== '') return file
      const reading = file.slice(0, 1).arrayBuffer()
      const isFolder = await reading.then(
        () => false,
        (error: DOMException) => error.name === 'NotFoundError',
      )
      return isFolder ? new File([], file.name, { type: FOLDER_TYPE }) : file
    }),
  )
}

function isFileRejected(limits: AttachmentSizeLimits, file: File): boolean {
  const { kind, uploadType } = classifyDroppedFile(file, limits)
  return kind === 'video' || !uploadRules.accepts(limits, file, uploadType)
}

function isTypeRejected(limits: AttachmentSizeLimits, type: string): boolean {
  if (type.startsWith('audio/')) return false
  if (type.startsWith('video/')) return true
  const extensions = extensionsOfMimeType(type)
  return (
    extensions.length > 0 && extensions.every((extension) => isFileRejected(limits, new File([], `file.${extension}`)))
  )
}
