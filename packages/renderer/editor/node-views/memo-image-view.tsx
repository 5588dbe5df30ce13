/*
 * Draws an image node and takes it from empty to filled. A picked file is queued in the editor's
 * storage under an `uploadId`, which `useImageUpload` finds on the next render and sends. Success
 * swaps the id for a `src`, while failure leaves the file queued for another attempt. What is
 * shown follows from `src` first and the upload state second.
 */
import { NodeSelection } from '@tiptap/pm/state'
import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import { useEffect, useEffectEvent, useState } from 'react'
import { choosePicture } from '#renderer/markdown/pictures/picture-rule'
import { useLocale } from '#renderer/messages/locale'
import { useEditorValue } from '../use-editor-value'
import { MemoImageEmptyState } from './memo-image-empty-state'
import { MemoImageDisplay, MemoImageErrorState, MemoImageUploadingState } from './memo-image-states'
import {
  defaultMemoImageUploader,
  describeImageUploadError,
  type ImageUploadFailure,
  queueImageUpload,
  stripFileExtension,
} from './memo-image-upload'

interface Upload {
  readonly fileName: string
  readonly blobUrl: string
  /**
   * Missing while the request is running.
   */
  readonly failure?: ImageUploadFailure
}

/** Uploads the file that waits for the node. The request and the preview end when the node leaves the document. */
function useImageUpload({ node, editor, updateAttributes }: ReactNodeViewProps) {
  const { src, uploadId } = node.attrs
  // A node that has its `src` needs no upload, so any id left on it is ignored.
  const file = src ? undefined : editor.storage.image.imageUpload.get(uploadId)
  const [upload, setUpload] = useState<Upload | null>(null)
  // Counts up just to run the effect again for the same file.
  const [attempt, setAttempt] = useState(0)

  // An effect event reads the current `uploadId` and `updateAttributes` without making them
  // dependencies, which would restart the upload. The file `cat.png` gives the alt text `cat`.
  const finish = useEffectEvent((url: string, fileName: string) => {
    editor.storage.image.imageUpload.delete(uploadId)
    updateAttributes({ src: url, alt: stripFileExtension(fileName), uploadId: null })
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt sends the file again
  useEffect(() => {
    if (file === undefined) return
    const request = new AbortController()
    const started = { fileName: file.name, blobUrl: URL.createObjectURL(file) }
    setUpload(started)
    // Both outcomes are ignored after an abort, so a late answer cannot change a node that was
    // removed or given another file.
    defaultMemoImageUploader(file, undefined, request.signal).then(
      (url) => request.signal.aborted || finish(url, file.name),
      (thrown: unknown) =>
        request.signal.aborted || setUpload({ ...started, failure: describeImageUploadError(thrown) }),
    )
    // Also runs before a retry, which then makes a new preview URL for the same file.
    return () => {
      request.abort()
      URL.revokeObjectURL(started.blobUrl)
      setUpload(null)
    }
  }, [file, attempt])

  return { upload, retry: () => setAttempt(attempt + 1) }
}

export function MemoImageView(props: ReactNodeViewProps) {
  useLocale()
  const { node, editor, getPos, updateAttributes, deleteNode } = props
  const { src, uploadId } = node.attrs
  const alt: string = node.attrs.alt ?? ''
  const editable = useEditorValue(editor, ({ isEditable }) => isEditable)
  // True when this node itself is selected, not when a text selection runs across it.
  const selected = useEditorValue(
    editor,
    ({ state: { selection } }) => selection instanceof NodeSelection && selection.from === getPos(),
  )
  const { upload, retry } = useImageUpload(props)

  function select(): void {
    const position = getPos()
    if (position !== undefined) editor.commands.setNodeSelection(position)
  }

  // Serves both cancel and delete. Dropping the file frees the queue, and removing the node
  // unmounts the view, whose cleanup aborts a running request.
  function remove(): void {
    editor.storage.image.imageUpload.delete(uploadId)
    deleteNode()
    editor.view.focus()
  }

  /** The control that has the focus is about to go, and a memo without the focus stops being edited. */
  function fill(attributes: { src?: string; uploadId: string | null }): void {
    editor.view.focus()
    updateAttributes(attributes)
  }

  function renderContent() {
    if (src) return <MemoImageDisplay src={src} alt={alt} selected={selected && editable} onSelectNode={select} />
    if (upload === null) {
      return (
        <MemoImageEmptyState
          onPickFile={(file) => fill({ uploadId: queueImageUpload(editor, file) })}
          onSubmitUrl={(url) => {
            choosePicture(url, { remember: true })
            fill({ src: url, uploadId: null })
          }}
        />
      )
    }
    if (upload.failure === undefined) return <MemoImageUploadingState {...upload} onCancel={remove} />
    // Takes `error` out so that the rest, `canRetry` and `title`, can be spread as props.
    const { error, ...failure } = upload.failure
    return (
      <MemoImageErrorState
        blobUrl={upload.blobUrl}
        errorMessage={error.message}
        {...failure}
        onRetry={retry}
        onDelete={remove}
      />
    )
  }

  // Without a `src`, a read-only memo shows just the alt text, even if an upload is under way,
  // since the other states offer controls that change the memo.
  const isFallback = !editable && !src
  return (
    <NodeViewWrapper as="span" className="block" data-testid={isFallback ? 'image-view-fallback' : 'image-view'}>
      {isFallback ? <img alt={alt} /> : renderContent()}
    </NodeViewWrapper>
  )
}
