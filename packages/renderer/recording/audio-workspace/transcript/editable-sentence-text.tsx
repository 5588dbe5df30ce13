import { type ComponentProps, type KeyboardEvent, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import * as m from '#renderer/messages/audio-workspace'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { SentenceKind } from './edit-model'

interface EditableSentenceTextProps {
  text: string
  editable: boolean
  kind?: SentenceKind
  className?: string
  onChange(text: string): void
  onSave(): void
}

/** Line breaks at the end are dropped: the browser adds one for the caret, and people press Enter when they are done. */
function readPlainText(element: HTMLElement): string {
  // biome-ignore lint/performance/useDomNodeTextContent: a line break may be a <br>
  return element.innerText.replace(/\n+$/, '')
}

function focusKeepingSelection(element: HTMLElement): void {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined
  element.contentEditable = 'plaintext-only'
  element.focus({ preventScroll: true })
  if (range && element.contains(range.commonAncestorContainer)) {
    selection?.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset)
  } else {
    selection?.collapse(element, element.childNodes.length)
  }
}

/** A sentence that turns into a text field in place. React never renders its content, which would disturb the caret. */
export function EditableSentenceText(props: EditableSentenceTextProps) {
  const { text, editable, kind = 'original', className, onChange, onSave } = props
  const root = useRef<HTMLDivElement>(null)
  const isComposing = useRef(false)
  const [isEditing, setEditing] = useState(false)

  function begin(): void {
    if (!editable || isEditing || root.current === null) return
    setEditing(true)
    focusKeepingSelection(root.current)
  }

  function end(): void {
    if (!root.current?.isContentEditable || isComposing.current) return
    root.current.removeAttribute('contenteditable')
    setEditing(false)
    onSave()
  }

  useLayoutEffect(() => {
    if (!isEditing && root.current !== null && root.current.textContent !== text) root.current.textContent = text
  }, [text, isEditing])

  const onLocked = useEffectEvent(end)
  useLayoutEffect(() => {
    if (!editable) onLocked()
  }, [editable])

  function onKeyDown(event: KeyboardEvent): void {
    const endsEdit = isEditing && event.key === 'Escape'
    const beginsEdit = editable && !isEditing && (event.key === 'F2' || event.key === 'Enter')
    if (isEditing || beginsEdit) event.stopPropagation()
    if (endsEdit || beginsEdit) event.preventDefault()
    if (endsEdit) end()
    if (beginsEdit) begin()
  }

  /** A double-click means the sentence that was pressed first: another may stand there since, as what was deleted closes up. */
  function onNextPress(event: MouseEvent): void {
    if (event.button !== 0 || event.detail !== 2) return
    // The caret stays where the first press put it; the browser would select the word.
    event.preventDefault()
    begin()
  }

  const handlers: ComponentProps<'div'> = {
    onKeyDown,
    onKeyUp: (event) => isEditing && event.stopPropagation(),
    onClick: (event) => isEditing && event.stopPropagation(),
    onMouseDown({ button, detail }) {
      if (!editable || isEditing || button !== 0 || detail !== 1) return
      document.addEventListener('mousedown', onNextPress, { capture: true, once: true })
    },
    onDoubleClick(event) {
      event.stopPropagation()
      // The presses may have begun another one.
      if (!document.activeElement?.matches('[contenteditable]')) begin()
    },
    onInput: ({ currentTarget }) => onChange(readPlainText(currentTarget)),
    onCompositionStart() {
      isComposing.current = true
    },
    onCompositionEnd({ currentTarget }) {
      isComposing.current = false
      onChange(readPlainText(currentTarget))
      if (document.activeElement !== currentTarget || !editable) end()
    },
    onBlur: end,
  }

  const field = editable && {
    role: 'textbox',
    tabIndex: 0,
    'aria-multiline': true,
    'aria-readonly': !isEditing,
    'aria-label': kind === 'original' ? m.sentenceLabel() : m.sentenceTranslationLabel(),
  }
  return (
    <div
      ref={root}
      dir="auto"
      {...field}
      {...handlers}
      className={joinClassNames(
        kind === 'original' ? 'tsent-text' : 'tsent-trans',
        '-mx-1.25 min-h-lh min-w-12 rounded-sm px-1.25 whitespace-pre-wrap wrap-anywhere outline-ring focus-visible:outline-2',
        className,
        isEditing ? 'relative cursor-text bg-card text-foreground outline-2' : 'w-fit',
      )}
    />
  )
}
