import type { Editor } from '@tiptap/core'
import { editorTurnInto } from '#renderer/messages/editor'
import { Button } from '#renderer/ui/button'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { CheckGlyph, ChevronDownGlyph } from '../editor-glyphs'
import { activeBlockKind, BLOCK_KIND_LABELS } from '../memo-format'
import { BLOCK_STYLES, type BlockStyle } from '../slash/slash-commands'
import { useEditorValue } from '../use-editor-value'

/** Choosing the current kind changes nothing. Lists turn into each other as a whole; other blocks start from plain text. */
function turnInto(editor: Editor, kind: BlockStyle): void {
  const current = activeBlockKind(editor)
  if (kind.id === current) return
  const chain = editor.chain().focus()
  kind.convert(current.endsWith('_list') && kind.id.endsWith('_list') ? chain : chain.clearNodes()).run()
}

export function MemoTurnIntoMenu({ editor }: { editor: Editor }) {
  const activeId = useEditorValue(editor, activeBlockKind)
  // A cell holds only text.
  const disabled = useEditorValue(editor, () => editor.isActive('table'))

  return (
    <DropdownMenu
      modal={false}
      onOpenChange={(open, { reason }) => !open && reason !== 'outside-press' && editor.view.focus()}
    >
      <DropdownMenuTrigger
        render={<Button variant="ghost" className="text-row font-normal" />}
        disabled={disabled}
        data-testid="turn-into-trigger"
        data-editor-allows-pointer-default=""
        data-tip={editorTurnInto()}
        aria-label={editorTurnInto()}
      >
        {BLOCK_KIND_LABELS[activeId]()}
        <ChevronDownGlyph className="size-3" />
      </DropdownMenuTrigger>
      <DropdownMenuContent
        data-editor-overlay=""
        data-editor-toolbar=""
        sideOffset={8}
        finalFocus={false}
        className="min-w-44"
      >
        {BLOCK_STYLES.map((kind) => (
          <DropdownMenuItem
            key={kind.id}
            data-testid="turn-into-item"
            data-block={kind.id}
            data-active={kind.id === activeId || undefined}
            onClick={() => turnInto(editor, kind)}
          >
            <kind.Icon className="size-4" />
            {kind.title()}
            {kind.id === activeId && <CheckGlyph className="ms-auto" />}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
