import { pasteInOneLine } from '#renderer/foundation/browser/clipboard'
import { noteTitleLabel } from '#renderer/messages/note-page'
import { untitledNote } from '#renderer/messages/workspace'

const LOOK = 'font-serif text-2xl font-semibold tracking-[-.005em] wrap-anywhere [unicode-bidi:plaintext]'

interface NoteTitleProps {
  title: string
  /** What the note is called without a title. */
  untitledName?: string
}

export function NoteTitle({ title, untitledName = untitledNote() }: NoteTitleProps) {
  return <h1 className={`${LOOK} ${title === '' ? 'text-subtle-foreground' : ''}`}>{title || untitledName}</h1>
}

interface NoteTitleFieldProps extends Pick<NoteTitleProps, 'untitledName'> {
  value: string
  autoFocus?: boolean
  onChange(title: string): void
  /** The field lost the focus. */
  onDone?(): void
  /** Enter or Tab leads on to the text. */
  onEnter?(): void
}

function putCaretAtEnd(field: HTMLTextAreaElement | null): void {
  field?.setSelectionRange(field.value.length, field.value.length)
}

/** A title that wraps like text but holds no line breaks. */
export function NoteTitleField({ value, untitledName, autoFocus, onChange, onDone, onEnter }: NoteTitleFieldProps) {
  return (
    <textarea
      ref={autoFocus ? putCaretAtEnd : undefined}
      rows={1}
      // biome-ignore lint/a11y/noAutofocus: only when a page starts with the title
      autoFocus={autoFocus}
      spellCheck={false}
      aria-label={noteTitleLabel()}
      placeholder={untitledName ?? untitledNote()}
      value={value}
      className={`${LOOK} block field-sizing-content w-full resize-none bg-transparent outline-none placeholder:text-subtle-foreground`}
      onChange={(event) => onChange(event.target.value.replace(/\s*\n\s*/g, ' '))}
      onPaste={pasteInOneLine}
      onBlur={onDone}
      onKeyDown={(event) => {
        const isEntering = event.key === 'Enter' || (event.key === 'Tab' && !event.shiftKey && onEnter !== undefined)
        if (!isEntering && event.key !== 'Escape') return
        event.preventDefault()
        event.currentTarget.blur()
        if (isEntering) onEnter?.()
      }}
    />
  )
}
