/*
 * Draws a code block in the editor: a header with the language and a copy button, above the
 * editable code. The language comes from the node's attributes and a new choice goes back through
 * `updateAttributes`, with `plaintext` stored as null. The header is not editable and holds back
 * mouse presses, so using it does not disturb the caret in the code.
 */
import { NodeViewContent, NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { useCopyFeedback } from '#renderer/markdown/use-copy-feedback'
import { editorCodeLanguage } from '#renderer/messages/editor'
import { useLocale } from '#renderer/messages/locale'
import { markdownCopied, markdownCopyCode } from '#renderer/messages/markdown'
import { Select, SelectContent, SelectItem, SelectTrigger } from '#renderer/ui/select'
import { CODE_LANGUAGES, codeLanguageLabel, codeLanguageOf } from '../code-languages'
import { CheckGlyph, CopyGlyph } from '../editor-glyphs'
import { useEditorValue } from '../use-editor-value'

/**
 * In milliseconds, so the copy button shows its check mark for 1.5 seconds.
 */
const COPIED_MS = 1500

export function MemoCodeBlockView({ node, editor, updateAttributes }: ReactNodeViewProps) {
  useLocale()
  const editable = useEditorValue(editor, ({ isEditable }) => isEditable)
  const { copied, copy } = useCopyFeedback(COPIED_MS)
  // The attribute is null after plain text was chosen, so the name used below always goes through
  // `codeLanguageOf`.
  const language = codeLanguageOf(node.attrs.language)
  const copyLabel = copied ? markdownCopied() : markdownCopyCode()

  return (
    <NodeViewWrapper data-testid="code-block-view" className="code-block-view code-frame">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only keeps a press from moving the caret */}
      <div className="code-frame-header" contentEditable={false} onMouseDown={keepFocus}>
        <CodeBlockLanguageControl
          language={language}
          editable={editable}
          onChange={(chosen) => updateAttributes({ language: chosen === 'plaintext' ? null : chosen })}
          finalFocus={() => {
            // The editor takes the focus here, and the false result keeps the list from moving it
            // elsewhere.
            editor.view.focus()
            return false
          }}
        />
        <button
          type="button"
          data-testid="code-block-copy"
          className="code-block-copy"
          title={copyLabel}
          onClick={() => copy(node.textContent)}
        >
          {copied ? <CheckGlyph className="text-success" /> : <CopyGlyph />}
        </button>
      </div>
      <pre>
        <NodeViewContent<'code'> as="code" className={`language-${language}`} style={{ whiteSpace: 'pre' }} />
      </pre>
    </NodeViewWrapper>
  )
}

interface CodeBlockLanguageControlProps {
  language: string
  editable: boolean
  /**
   * Receives the name as listed, `plaintext` included. The caller turns that into null, and an
   * emptied selection is filtered out before this is called.
   */
  onChange(language: string): void
  /** Moves the focus when the list has closed. */
  finalFocus(): false
}

function CodeBlockLanguageControl({ language, editable, onChange, finalFocus }: CodeBlockLanguageControlProps) {
  // A memo that cannot be edited shows the name as plain text, with no list to open.
  if (!editable) return <span>{codeLanguageLabel(language)}</span>
  // A language that is not on the list is put in front of it, so that the current value still has
  // an item of its own and can be chosen again.
  const languages = CODE_LANGUAGES.includes(language) ? CODE_LANGUAGES : [language, ...CODE_LANGUAGES]
  return (
    <Select modal={false} value={language} onValueChange={(chosen) => chosen !== null && onChange(chosen)}>
      <SelectTrigger
        aria-label={`${editorCodeLanguage()}, ${codeLanguageLabel(language)}`}
        className="-ms-1.5 h-6 w-auto gap-1 border-0 bg-transparent px-1.5 text-subtle-foreground hover:bg-foreground/7 dark:bg-transparent"
      >
        <span>{codeLanguageLabel(language)}</span>
      </SelectTrigger>
      <SelectContent
        data-editor-overlay=""
        finalFocus={finalFocus}
        className="max-h-[min(18rem,var(--available-height))]"
      >
        {languages.map((name) => (
          <SelectItem key={name} value={name}>
            {codeLanguageLabel(name)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}
