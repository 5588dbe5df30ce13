import type { Editor } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'
import { pastedFiles } from '#renderer/foundation/browser/clipboard'
import { editorImageUnavailable, editorImageUnavailableTitle } from '#renderer/messages/editor'
import { isInCell } from '../extensions/table'

const UNAVAILABLE = 'IMAGE_UPLOAD_UNAVAILABLE'

/** Resolves to the URL of the stored image. */
export type MemoImageUploader = (file: File, onProgress: undefined, signal: AbortSignal) => Promise<string>

/** The URLs of stored files expire, so one that was written into a memo would break. */
export const defaultMemoImageUploader: MemoImageUploader = () => Promise.reject(new Error(UNAVAILABLE))

export interface ImageUploadFailure {
  readonly error: Error
  readonly canRetry: boolean
  readonly title?: string
}

function isImageUploadUnavailable(thrown: unknown): boolean {
  return thrown instanceof Error && thrown.message === UNAVAILABLE
}

export function describeImageUploadError(thrown: unknown): ImageUploadFailure {
  if (isImageUploadUnavailable(thrown)) {
    return { error: new Error(editorImageUnavailable()), canRetry: false, title: editorImageUnavailableTitle() }
  }
  return { error: thrown instanceof Error ? thrown : new Error(String(thrown)), canRetry: true }
}

export function stripFileExtension(name: string): string {
  const dot = name.lastIndexOf('.')
  return dot > 0 ? name.slice(0, dot) : name
}

/** Returns the `uploadId` under which the file waits. */
export function queueImageUpload(editor: Editor, file: File): string {
  const uploadId = crypto.randomUUID()
  editor.storage.image.imageUpload.set(uploadId, file)
  return uploadId
}

/** Turns the first image file of a paste or drop into a node that waits for its upload. */
export function createMemoImagePastePlugin(editor: Editor): Plugin {
  function insertImage(event: Event, files: Iterable<File> = []): boolean {
    const file = [...files].find(({ type }) => type.startsWith('image/'))
    if (file === undefined || isInCell(editor)) return false
    event.preventDefault()
    const image = { type: 'image', attrs: { src: null, uploadId: queueImageUpload(editor, file) } }
    // The next words would replace the image.
    editor.commands.insertContent([image, { type: 'paragraph' }])
    return true
  }

  return new Plugin({
    props: {
      handlePaste: (_, event) => insertImage(event, event.clipboardData ? pastedFiles(event.clipboardData) : []),
      handleDrop: (_, event) => insertImage(event, event.dataTransfer?.files),
    },
  })
}
