import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import { type KeyboardEvent, type PointerEvent, useState } from 'react'
import { pasteInOneLine } from '#renderer/foundation/browser/clipboard'
import { TextPicture } from '#renderer/markdown/pictures/text-picture'
import { blocksAddCaption, blocksCaption } from '#renderer/messages/block-editor'
import { useLocale } from '#renderer/messages/locale'
import { MemoImageView } from '../node-views/memo-image-view'
import { useEditorValue } from '../use-editor-value'

const MIN_WIDTH_PX = 48

interface Resize {
  readonly startX: number
  readonly startWidth: number
  readonly maxWidth: number
  readonly width: number
}

/** An image with a grip at each side. Markdown has no width, so it lasts until the memo is loaded again. */
export function BlockImageNodeView(props: ReactNodeViewProps) {
  useLocale()
  const { node, editor, selected, getPos } = props
  const { src, alt, title, width, 'data-align': alignment, showCaption } = node.attrs
  const editable = useEditorValue(editor, ({ isEditable }) => isEditable)
  const [resize, setResize] = useState<Resize | null>(null)
  if (!src) return <MemoImageView {...props} />

  function set(attribute: 'width' | 'title', value: number | string): void {
    const position = getPos()
    if (position !== undefined) editor.view.dispatch(editor.state.tr.setNodeAttribute(position, attribute, value))
  }

  function start(event: PointerEvent<HTMLElement>): void {
    const figure = event.currentTarget.closest('figure')
    if (event.button !== 0 || !figure?.parentElement) return
    event.preventDefault()
    event.currentTarget.setPointerCapture(event.pointerId)
    const startWidth = figure.offsetWidth
    setResize({ startX: event.clientX, startWidth, maxWidth: figure.parentElement.clientWidth, width: startWidth })
  }

  function move({ clientX }: PointerEvent, direction: number): void {
    if (resize === null) return
    // A centred image grows on both sides.
    const growth = direction * (clientX - resize.startX) * (alignment === 'center' ? 2 : 1)
    const next = Math.round(resize.startWidth + growth)
    setResize({ ...resize, width: Math.min(Math.max(next, MIN_WIDTH_PX), resize.maxWidth) })
  }

  function finish(): void {
    if (resize !== null && resize.width !== resize.startWidth) set('width', resize.width)
    setResize(null)
  }

  function leaveCaption(event: KeyboardEvent): void {
    if (event.key !== 'Enter' && event.key !== 'Escape') return
    event.preventDefault()
    event.stopPropagation()
    const position = getPos()
    if (position !== undefined) editor.commands.setNodeSelection(position)
    editor.view.focus()
  }

  return (
    <NodeViewWrapper data-testid="block-image">
      <figure
        className="block-image"
        data-align={alignment ?? undefined}
        data-selected={(selected && editable) || undefined}
        style={{ width: resize?.width ?? (Number(width) || undefined) }}
      >
        <div className="relative">
          <TextPicture remember src={src} alt={alt ?? ''} draggable={false} />
          {editable &&
            [-1, 1].map((direction) => (
              <span
                key={direction}
                className="block-image-grip"
                data-side={direction < 0 ? 'left' : 'right'}
                onPointerDown={start}
                onPointerMove={(event) => move(event, direction)}
                onLostPointerCapture={finish}
              />
            ))}
        </div>
        {showCaption && (
          <figcaption>
            {editable ? (
              <textarea
                rows={1}
                // biome-ignore lint/a11y/noAutofocus: the user has just added the caption
                autoFocus={selected && !title}
                aria-label={blocksCaption()}
                placeholder={blocksAddCaption()}
                value={title ?? ''}
                onChange={({ target }) => set('title', target.value.replace(/\s*\n\s*/g, ' '))}
                onPaste={pasteInOneLine}
                onKeyDown={leaveCaption}
              />
            ) : (
              title
            )}
          </figcaption>
        )}
      </figure>
    </NodeViewWrapper>
  )
}
