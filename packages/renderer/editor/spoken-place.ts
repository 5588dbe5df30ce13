import type { Editor, TiptapEditorHTMLElement } from '@tiptap/core'
import type { TextSelection } from '@tiptap/pm/state'
import { readComposingNode } from '#renderer/foundation/browser/ime-composition'

/** Under this key the core tells the page when somebody has stopped speaking, and when their words are about to be pasted. */
const SPOKEN_PLACE = Symbol.for('tessaloom.voiceInput.spokenPlace')
/** A busy machine takes a while to paste them. */
const PASTE_TIMEOUT_MS = 3000

type Context = readonly [before: string, after: string]

/** A text whose user has gone on to something else. */
interface LeftText {
  readonly context: Context
  write(words: string): void
}

/** Where the caret of a text was when somebody stopped speaking. */
interface SpokenPlace {
  /** The text on either side of it; null unless the user has typed on there since, and done nothing else. */
  readContext(): Context | null
  /** Also finds a memo that is closed. Null when the text was changed elsewhere, or its field has gone. */
  findLeft(): LeftText | null
  moveCaretThere(): void
  /** To the end of what was typed since. */
  moveCaretBack(): void
  insert(text: string): void
}

function findInField(field: HTMLInputElement | HTMLTextAreaElement): SpokenPlace | null {
  const { value, selectionStart: place } = field
  if (place === null || place !== field.selectionEnd || field.readOnly) return null
  const findTypedEnd = () => field.value.length - (value.length - place)
  const isTypedOn = () => {
    const { value: text, selectionStart, selectionEnd } = field
    const end = findTypedEnd()
    const isOnlyLonger = end > place && text.slice(0, place) + text.slice(end) === value
    return isOnlyLonger && selectionStart === end && selectionEnd === end
  }
  const readAround = (): Context => [field.value.slice(0, place), field.value.slice(place)]
  const write = (words: string) => {
    field.setRangeText(words, place, place)
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
  return {
    readContext: () => (isTypedOn() ? readAround() : null),
    findLeft() {
      const isThere = field.checkVisibility() && (field.value === value || isTypedOn())
      return isThere ? { context: readAround(), write } : null
    },
    moveCaretThere: () => field.setSelectionRange(place, place),
    moveCaretBack: () => field.setSelectionRange(findTypedEnd(), findTypedEnd()),
    insert: (text) => document.execCommand('insertText', false, text),
  }
}

function findInMemo(editor: Editor): SpokenPlace | null {
  /** Missing where something is selected, or between two blocks. */
  const findCaret = () => (editor.state.selection as Partial<TextSelection>).$cursor?.pos
  const { doc } = editor.state
  const place = findCaret()
  if (place === undefined) return null
  const findTypedEnd = () => editor.state.doc.content.size - (doc.content.size - place)
  const isTypedOn = () => {
    const text = editor.state.doc
    const start = doc.content.findDiffStart(text.content)
    const end = doc.content.findDiffEnd(text.content)
    return start !== null && end !== null && start >= place && end.a <= place && findCaret() === findTypedEnd()
  }
  const readAround = (): Context => {
    const { parent, parentOffset } = editor.state.doc.resolve(place)
    const read = (from: number, to: number) => parent.textBetween(from, to, null, '\n')
    return [read(0, parentOffset), read(parentOffset, parent.content.size)]
  }
  const write = (words: string) => {
    const lines = words.split('\n').map((text) => (text === '' ? [] : [{ type: 'text', text }]))
    const content = lines.flatMap((line) => [{ type: 'hardBreak' }, ...line]).slice(1)
    // Whoever has come back and types on keeps the caret.
    editor.commands.insertContentAt(place, content, { updateSelection: false })
  }
  return {
    readContext: () => (isTypedOn() ? readAround() : null),
    findLeft() {
      // A closed editor keeps its text until it is destroyed.
      const isThere = editor.schema !== null && (editor.state.doc.eq(doc) || isTypedOn())
      return isThere ? { context: readAround(), write } : null
    },
    moveCaretThere: () => editor.commands.setTextSelection(place),
    moveCaretBack: () => editor.commands.setTextSelection(findTypedEnd()),
    insert: (text) => editor.view.pasteText(text),
  }
}

function findPlace(focused: Element | null): SpokenPlace | null {
  if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) return findInField(focused)
  const editor = (focused as TiptapEditorHTMLElement | null)?.editor
  return editor ? findInMemo(editor) : null
}

/**
 * Dictated words come seconds after they were spoken, and are pasted at the caret. There they would tear apart what
 * somebody types meanwhile, or stand in the note that they have opened since. So they go to where the caret was before.
 */
export function installSpokenPlace(): void {
  let focused: Element | null = null
  let place: SpokenPlace | null = null
  let expectedUntil = 0
  const readContext = () =>
    document.activeElement === focused && readComposingNode() === null ? place?.readContext() : null

  Reflect.set(document, SPOKEN_PLACE, {
    /** Every window is told. */
    remember() {
      focused = document.hasFocus() ? document.activeElement : null
      place = findPlace(focused)
    },
    expectWords() {
      expectedUntil = performance.now() + PASTE_TIMEOUT_MS
      return readContext()
    },
    findLeft: () => (document.activeElement === focused ? null : place?.findLeft()),
  })

  function onPaste(event: ClipboardEvent): void {
    const { clipboardData } = event
    if (!event.isTrusted || performance.now() > expectedUntil) return
    expectedUntil = 0
    if (!readContext() || focused === null || place === null || clipboardData === null) return
    event.preventDefault()
    event.stopImmediatePropagation()
    // No key press is heard until the caret is back.
    place.moveCaretThere()
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    const isLeftToBrowser = focused.dispatchEvent(paste)
    if (isLeftToBrowser) place.insert(clipboardData.getData('text/plain'))
    place.moveCaretBack()
  }

  window.addEventListener('paste', onPaste, { capture: true })
}
