import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import { type PointerEvent, useState } from 'react'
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
  const { node, editor, selected, updateAttributes } = props
  const editable = useEditorValue(editor, ({ isEditable }) => isEditable)
  const [resize, setResize] = useState<Resize | null>(null)
  if (!node.attrs.src) return <MemoImageView {...props} />

  function start(event: PointerEvent<HTMLElement>): void {
    const figure = event.currentTarget.parentElement
    if (event.button !== 0 || !figure?.parentElement) return
    event.preventDefault()
    event.currentTarget.setPointerCapture(event.pointerId)
    const width = figure.offsetWidth
    setResize({ startX: event.clientX, startWidth: width, maxWidth: figure.parentElement.clientWidth, width })
  }

  function move({ clientX }: PointerEvent, direction: number): void {
    if (resize === null) return
    const width = Math.round(resize.startWidth + direction * (clientX - resize.startX))
    setResize({ ...resize, width: Math.min(Math.max(width, MIN_WIDTH_PX), resize.maxWidth) })
  }

  function finish(): void {
    if (resize !== null && resize.width !== resize.startWidth) updateAttributes({ width: resize.width })
    setResize(null)
  }

  return (
    <NodeViewWrapper data-testid="block-image">
      <figure
        className="block-image"
        data-selected={(selected && editable) || undefined}
        style={{ width: resize?.width ?? (Number(node.attrs.width) || undefined) }}
      >
        <img src={node.attrs.src} alt={node.attrs.alt ?? ''} draggable={false} />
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
      </figure>
    </NodeViewWrapper>
  )
}
