import type { Editor } from '@tiptap/core'
import { TextSelection } from '@tiptap/pm/state'
import type { KeyboardEvent } from 'react'
import { pasteInOneLine } from '#renderer/foundation/browser/clipboard'
import { useStore } from '#renderer/foundation/browser/use-store'
import { editorDone, editorFormula, editorFormulaSource } from '#renderer/messages/editor'
import { Button } from '#renderer/ui/button'
import { Textarea } from '#renderer/ui/textarea'
import { selectedFormula } from '../extensions/math'
import { useEditorValue } from '../use-editor-value'
import { EditorPopover } from './editor-popover'

function selectedFormulaElement(editor: Editor): Element | null {
  const formula = editor.isDestroyed ? null : selectedFormula(editor.state)
  const element = formula && editor.view.nodeDOM(formula.from)
  return element instanceof Element ? element : null
}

/** Puts the caret behind the selected formula, on a new line if no text follows it. */
function continueAfterFormula(editor: Editor): void {
  const formula = selectedFormula(editor.state)
  if (formula === null) return
  const { tr, schema } = editor.state
  if (formula.node.isBlock && !formula.$to.nodeAfter?.isTextblock) tr.insert(formula.to, schema.node('paragraph'))
  editor.view.dispatch(tr.setSelection(TextSelection.near(tr.doc.resolve(formula.to))).scrollIntoView())
  editor.view.focus()
}

/** Edits the source of the selected formula. The formula in the text is the preview. */
export function MemoFormulaPopover({ editor }: { editor: Editor }) {
  const { editing } = editor.storage.blockMath
  const isEditing = useStore(editing)
  const element = useEditorValue(editor, selectedFormulaElement)
  const node = useEditorValue(editor, ({ state }) => selectedFormula(state)?.node)
  const anchor = isEditing ? element : null
  const finish = () => continueAfterFormula(editor)

  function change(latex: string): void {
    const formula = selectedFormula(editor.state)
    if (formula === null) return
    // As in markdown, "$$" ends what it began. A pasted formula brings both.
    const finished = formula.node.isBlock ? /^\s*(?:\$\$)?\s*([^\s$].*?)\s*\$\$\s*$/s.exec(latex)?.[1] : undefined
    editor.view.dispatch(editor.state.tr.setNodeAttribute(formula.from, 'latex', finished ?? latex))
    if (finished !== undefined) finish()
  }

  function finishOnEnter(event: KeyboardEvent): void {
    if (event.key !== 'Enter' || event.shiftKey) return
    event.preventDefault()
    finish()
  }

  return (
    <EditorPopover
      anchor={anchor}
      placement={node?.isBlock ? 'bottom' : 'bottom-start'}
      testId="formula-popover"
      label={editorFormula()}
      onEscape={finish}
      onDismiss={() => editing.set(false)}
    >
      <div className="flex items-end gap-1">
        <Textarea
          autoFocus
          rows={1}
          spellCheck={false}
          className="max-h-48 min-h-8 w-80 py-1.5 font-mono"
          aria-label={editorFormulaSource()}
          placeholder="E = mc^2"
          value={node?.attrs.latex ?? ''}
          onFocus={({ target }) => target.setSelectionRange(target.value.length, target.value.length)}
          onChange={({ target }) => change(node?.isInline ? target.value.replaceAll('\n', ' ') : target.value)}
          onPaste={node?.isInline ? pasteInOneLine : undefined}
          onKeyDown={finishOnEnter}
        />
        <Button variant="secondary" className="h-8" onClick={finish}>
          {editorDone()}
        </Button>
      </div>
    </EditorPopover>
  )
}
