import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import type { MouseEvent } from 'react'
import { MathFormula } from '#renderer/markdown/math/math-formula'
import { editorFormulaEmpty } from '#renderer/messages/editor'
import { useLocale } from '#renderer/messages/locale'

export function MemoMathView({ node, editor, getPos, selected }: ReactNodeViewProps) {
  useLocale()
  const display = node.type.name === 'blockMath'
  const latex: string = node.attrs.latex ?? ''
  const isEmpty = latex.trim() === ''

  function edit(event: MouseEvent): void {
    const position = getPos()
    if (position === undefined || !editor.isEditable) return
    event.preventDefault()
    event.stopPropagation()
    editor.commands.setNodeSelection(position)
    editor.storage.blockMath.editing.set(true)
  }

  return (
    <NodeViewWrapper
      as={display ? 'div' : 'span'}
      data-testid="math-view"
      className="math-view"
      data-display={display ? 'block' : 'inline'}
      data-empty={isEmpty || undefined}
      data-selected={(selected && editor.isEditable) || undefined}
      onClick={edit}
    >
      {isEmpty ? <span>{editorFormulaEmpty()}</span> : <MathFormula latex={latex} display={display} />}
    </NodeViewWrapper>
  )
}
