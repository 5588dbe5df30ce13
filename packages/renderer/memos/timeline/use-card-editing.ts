import {
  type ComponentProps,
  type KeyboardEvent,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react'
import { INTERACTIVE_TARGET_SELECTOR, isInsideEditorOverlay } from '#renderer/editor/editor-overlay'
import { readComposingNode } from '#renderer/foundation/browser/ime-composition'
import { isCommandChord, isCommandHeld } from '#renderer/foundation/browser/keyboard-chords'
import { isInClosingPopup } from '#renderer/ui/focus-return'
import type { Point } from '../editor/caret'
import { type MarkedText, readMarkedText } from '../editor/marked-text'

/** A hand that only clicks moves the pointer less. */
const DRAG_DISTANCE_PX = 4

interface CardEditingOptions {
  readonly isEditing: boolean
  /** Left out for a memo that cannot be edited. */
  onStartEdit?(point?: Point, typed?: string, marked?: MarkedText): void
  onDone(): void
}

/** React also bubbles the events of the card's menus and popovers, which are portals. */
function isFromCard({ currentTarget, target }: SyntheticEvent): boolean {
  return target instanceof Node && currentTarget.contains(target) && !isInsideEditorOverlay(target)
}

function isOnControl({ target }: SyntheticEvent, selector = INTERACTIVE_TARGET_SELECTOR): boolean {
  return target instanceof Element && target.closest(`${selector}, [data-memo-notices]`) !== null
}

function typesText({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return key.length === 1 && !ctrlKey && !metaKey && !altKey
}

function isCaretBehindWord(): boolean {
  const { anchorNode, anchorOffset = 0 } = window.getSelection() ?? {}
  if (!(anchorNode instanceof Text)) return false
  return /\S$/.test(anchorNode.data.slice(0, anchorOffset)) && !/^\S/.test(anchorNode.data.slice(anchorOffset))
}

/** A drag that begins beside the text selects from there on: the editor gets it as if it had begun on the nearest point. */
function selectByDrag(editor: HTMLElement, { clientX, clientY }: MouseEvent): void {
  const listening = new AbortController()
  function follow(move: MouseEvent): void {
    const isHeld = move.buttons === 1
    if (isHeld && Math.hypot(move.clientX - clientX, move.clientY - clientY) < DRAG_DISTANCE_PX) return
    listening.abort()
    if (!isHeld) return
    const { left, right, bottom } = editor.getBoundingClientRect()
    const nearest = {
      clientX: Math.min(Math.max(clientX, left + 1), right - 1),
      clientY: Math.min(clientY, bottom - 1),
    }
    editor.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, buttons: 1, ...nearest }))
  }
  document.addEventListener('mousemove', follow, { signal: listening.signal })
}

/** When a memo's card starts and ends editing, by pointer, keyboard and focus. */
export function useCardEditing({ isEditing, onStartEdit, onDone }: CardEditingOptions) {
  const card = useRef<HTMLElement>(null)
  /** A menu or popover of the card is open. */
  const [isSuspended, setSuspended] = useState(false)
  /** A card that opens by itself must not end before its editor has taken the focus from the menu that led here. */
  const hadFocus = useRef(false)
  /**
   * The user has finished by a key and may write on: what then separates the next word from the last. Elsewhere, a key on
   * a card does not change its text.
   */
  const wordSeparator = useRef<string | null>(null)
  const pressedAt = useRef<Point | null>(null)

  const endIfFocusLeft = useEffectEvent(() => {
    // The editor stays the active element while another application has the focus, so that does not end the edit.
    const focused = document.activeElement
    if (card.current?.contains(focused)) hadFocus.current = true
    const isInside = card.current?.contains(focused) || isInsideEditorOverlay(focused) || isInClosingPopup(focused)
    // Somebody who is asked whether to leave, or answers another question over the page, goes on writing afterwards.
    const dialog = focused?.closest('[role="dialog"], [role="alertdialog"]')
    const isHeld = card.current?.closest('[inert]') != null || (dialog != null && !dialog.contains(card.current))
    const isLoading = card.current?.querySelector('[aria-busy="true"]') != null
    const isOver = hadFocus.current && !isInside && !isHeld && !isLoading && !isSuspended
    if (isOver && readComposingNode() === null) onDone()
  })

  useEffect(() => {
    if (!isEditing) return
    let timer: ReturnType<typeof setTimeout> | undefined
    // The focus has arrived at its next element only after the event.
    function check(): void {
      clearTimeout(timer)
      timer = setTimeout(endIfFocusLeft)
    }
    // A click counts too: a closing popover may have dropped the focus without an event.
    hadFocus.current = false
    const types = ['focusin', 'focusout', 'click']
    for (const type of types) document.addEventListener(type, check)
    return () => {
      clearTimeout(timer)
      for (const type of types) document.removeEventListener(type, check)
    }
  }, [isEditing])

  const findEditor = () => card.current?.querySelector<HTMLElement>('[contenteditable="true"]') ?? null

  function finish(event: SyntheticEvent): void {
    event.preventDefault()
    event.stopPropagation()
    const separator = isCaretBehindWord() ? ' ' : ''
    card.current?.focus({ preventScroll: true })
    wordSeparator.current = separator
    onDone()
  }

  /** Marked text can be typed over, deleted and cut as if the memo were open. Space scrolls, also for who marks while reading. */
  function replaceMarkedText(event: KeyboardEvent<HTMLElement>): boolean {
    const isCut = isCommandChord(event.nativeEvent, 'x')
    const isDeleted = isCut || (/^(Backspace|Delete)$/.test(event.key) && !event.shiftKey)
    const isReplaced = isCommandChord(event.nativeEvent, 'v') || (typesText(event) && event.key !== ' ')
    const marked = onStartEdit && (isDeleted || isReplaced) ? readMarkedText(event.currentTarget, isDeleted) : undefined
    if (marked === undefined) return false
    if (isCut) document.execCommand('copy')
    // What replaces it goes into the editor.
    if (isDeleted) event.preventDefault()
    onStartEdit?.(undefined, undefined, marked)
    return true
  }

  const cardProps: ComponentProps<'article'> = {
    ref: card,
    tabIndex: onStartEdit && (isEditing ? -1 : 0),
    onMouseDown(event) {
      pressedAt.current = { x: event.clientX, y: event.clientY }
      if (!isEditing || !isFromCard(event) || isOnControl(event)) return
      const { defaultPrevented, button, shiftKey, clientX: x, clientY: y } = event
      event.preventDefault()
      // The editor takes a press on its own area. A little to the left of a line is already beside it.
      const editor = findEditor()
      if (editor === null || y < editor.getBoundingClientRect().top) return
      if (defaultPrevented || button !== 0 || shiftKey) return
      onStartEdit?.({ x, y })
      selectByDrag(editor, event.nativeEvent)
    },
    onClick(event) {
      if (isEditing || event.defaultPrevented || !isFromCard(event) || isOnControl(event, 'button')) return
      const { clientX: x, clientY: y, shiftKey } = event
      const { x: fromX, y: fromY } = pressedAt.current ?? { x, y }
      // Dragging over the text selects it for copying. The selection also lasts until after a click into it.
      const isDrag = shiftKey || Math.hypot(x - fromX, y - fromY) >= DRAG_DISTANCE_PX
      if (!isDrag || window.getSelection()?.isCollapsed !== false) onStartEdit?.({ x, y })
    },
    // The editor would take this chord for a line break.
    onKeyDownCapture(event) {
      const isSubmit = event.key === 'Enter' && isCommandHeld(event)
      if (isEditing && isSubmit && isFromCard(event)) finish(event)
    },
    onKeyDown(event) {
      if (!isFromCard(event)) return
      if (isEditing && event.key === 'Escape' && !isSuspended && !isEditorMenuOpen()) finish(event)
      if (!isEditing && event.key === 'Enter' && event.target === card.current) {
        event.preventDefault()
        onStartEdit?.()
      }
      if (!isEditing && event.target === card.current && replaceMarkedText(event)) return
      // The key's own character goes into the editor.
      if (!isEditing && wordSeparator.current !== null && typesText(event)) {
        onStartEdit?.(undefined, /[\p{L}\p{N}]/u.test(event.key) ? wordSeparator.current : '')
      }
    },
    onBlur() {
      wordSeparator.current = null
    },
  }

  return { card, cardProps, setSuspended, findEditor }
}

function isEditorMenuOpen(): boolean {
  return (
    document.querySelector('[data-editor-overlay] [role="listbox"], [data-editor-overlay][role="listbox"]') !== null
  )
}
