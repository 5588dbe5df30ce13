import type { Editor, TiptapEditorHTMLElement } from '@tiptap/core'
import type { TextSelection, Transaction } from '@tiptap/pm/state'
import { readComposingNode } from '#renderer/foundation/browser/ime-composition'
import { isCommandHeld } from '#renderer/foundation/browser/keyboard-chords'

/** Under this key the core tells the page when somebody has stopped speaking, and when their words are about to be pasted. */
const SPOKEN_PLACE = Symbol.for('tessaloom.voiceInput.spokenPlace')
/** A busy machine takes a while to paste them. */
const PASTE_TIMEOUT_MS = 3000
/** Words that have not come by then may never come: nothing was heard. */
const WORDS_TIMEOUT_MS = 10_000
const LIST_ITEMS = ['listItem', 'taskItem']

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
  /**
   * Null while the caret of the text that has the focus is still there, or behind what was typed on, and when the place
   * has gone. That of a memo stays when it is closed.
   */
  findLeft(hasFocus: boolean): LeftText | null
  moveCaretThere(): void
  /** To the end of what was typed since. */
  moveCaretBack(): void
  insert(text: string): void
  /** Moves behind earlier words, which are written until the returned function is called. */
  follow(): () => void
  /** Returns whether it has: the caret is still there, in an empty item of a list. */
  beginNextItem?(): boolean
}

function findInField(field: HTMLInputElement | HTMLTextAreaElement): SpokenPlace | null {
  const caret = field.selectionStart
  if (caret === null || caret !== field.selectionEnd || field.readOnly) return null
  let { value } = field
  let place = caret
  const findTypedEnd = () => field.value.length - (value.length - place)
  const isTypedOn = () => {
    const { value: text, selectionStart, selectionEnd } = field
    const end = findTypedEnd()
    const isOnlyLonger = end > place && text.slice(0, place) + text.slice(end) === value
    return isOnlyLonger && selectionStart === end && selectionEnd === end
  }
  /** The place after a correction on one side of it. Without the focus, the field may show another text by now. */
  const findMoved = (hasFocus: boolean) => {
    const { value: text } = field
    if (text === value || isTypedOn() || (hasFocus && text.startsWith(value.slice(0, place)))) return place
    return hasFocus && text.endsWith(value.slice(place)) ? findTypedEnd() : null
  }
  const readAround = (position: number): Context => [field.value.slice(0, position), field.value.slice(position)]
  const write = (position: number, words: string) => {
    field.setRangeText(words, position, position)
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
  return {
    readContext: () => (isTypedOn() ? readAround(place) : null),
    findLeft(hasFocus) {
      const moved = field.checkVisibility() ? findMoved(hasFocus) : null
      if (moved === null) return null
      const isAtCaret = field.selectionStart === moved && field.selectionEnd === moved
      if (hasFocus && (isAtCaret || isTypedOn())) return null
      return { context: readAround(moved), write: (words) => write(moved, words) }
    },
    moveCaretThere: () => field.setSelectionRange(place, place),
    moveCaretBack: () => field.setSelectionRange(findTypedEnd(), findTypedEnd()),
    insert: (text) => document.execCommand('insertText', false, text),
    follow() {
      const { value: text } = field
      if (text !== value && !isTypedOn()) return () => {}
      const typedEnd = findTypedEnd()
      return () => {
        const isBefore = field.value.endsWith(text.slice(place))
        const shift = isBefore ? field.value.length - text.length : 0
        place += shift
        value = field.value.slice(0, place) + field.value.slice(typedEnd + shift)
      }
    },
  }
}

function findInMemo(editor: Editor): SpokenPlace | null {
  /** Missing where something is selected, or between two blocks. */
  const findCaret = () => (editor.state.selection as Partial<TextSelection>).$cursor?.pos
  const caret = findCaret()
  if (caret === undefined) return null
  let { doc } = editor.state
  let place = caret
  const findTypedEnd = () => editor.state.doc.content.size - (doc.content.size - place)
  const isTypedOn = () => {
    const text = editor.state.doc
    const start = doc.content.findDiffStart(text.content)
    const end = doc.content.findDiffEnd(text.content)
    return start !== null && end !== null && start >= place && end.a <= place && findCaret() === findTypedEnd()
  }
  /** The place after changes that were all made on one side of it. */
  const findMoved = () => {
    const { content } = editor.state.doc
    const start = doc.content.findDiffStart(content)
    const end = doc.content.findDiffEnd(content)
    if (start === null || end === null || start >= place) return place
    return end.a <= place ? place + content.size - doc.content.size : null
  }
  const readAround = (position: number): Context => {
    const { parent, parentOffset } = editor.state.doc.resolve(position)
    const read = (from: number, to: number) => parent.textBetween(from, to, null, '\n')
    return [read(0, parentOffset), read(parentOffset, parent.content.size)]
  }
  const write = (position: number, words: string) => {
    const lines = words.split('\n').map((text) => (text === '' ? [] : [{ type: 'text', text }]))
    const content = lines.flatMap((line) => [{ type: 'hardBreak' }, ...line]).slice(1)
    // Whoever types elsewhere, or has come back, keeps the caret.
    editor.commands.insertContentAt(position, content, { updateSelection: false })
  }
  return {
    readContext: () => (isTypedOn() ? readAround(place) : null),
    findLeft(hasFocus) {
      // A closed editor keeps its text until it is destroyed.
      const moved = editor.schema === null ? null : findMoved()
      if (moved === null) return null
      if (hasFocus && (findCaret() === moved || isTypedOn())) return null
      return { context: readAround(moved), write: (words) => write(moved, words) }
    },
    moveCaretThere: () => editor.commands.setTextSelection(place),
    moveCaretBack: () => editor.commands.setTextSelection(findTypedEnd()),
    insert: (text) => editor.view.pasteText(text),
    follow() {
      if (editor.schema === null) return () => {}
      let typedEnd = isTypedOn() ? findTypedEnd() : place
      const move = ({ transaction: { mapping } }: { transaction: Transaction }) => {
        place = mapping.map(place)
        typedEnd = mapping.map(typedEnd)
      }
      editor.on('transaction', move)
      return () => {
        editor.off('transaction', move)
        doc = editor.state.tr.delete(place, typedEnd).doc
      }
    },
    beginNextItem() {
      const { $from } = editor.state.selection
      const type = $from.node(-1)?.type.name ?? ''
      if (findCaret() !== findMoved() || $from.parent.content.size > 0 || !LIST_ITEMS.includes(type)) return false
      const next = $from.after(-1)
      const item = { type, content: [{ type: 'paragraph' }] }
      return editor
        .chain()
        .insertContentAt(next, item)
        .setTextSelection(next + 2)
        .run()
    },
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
  /** Where the user stopped last. Its words may have to wait for earlier ones. */
  let last: { readonly focused: Element | null; readonly place: SpokenPlace | null } = { focused, place }
  let expectedUntil = 0
  let lastWordsUntil = 0
  const hasFocus = () => document.activeElement === focused
  const readContext = () => (hasFocus() && readComposingNode() === null ? place?.readContext() : null)

  /** Returns what to call once the words are written. */
  function letLastFollow(): () => void {
    if (last.place !== place) return last.place?.follow() ?? (() => {})
    lastWordsUntil = 0
    return () => {}
  }

  Reflect.set(document, SPOKEN_PLACE, {
    /** Every window is told, also those in which nobody has spoken. Returns whether it was into a text of this one. */
    remember(isFocused: boolean): boolean {
      const element = isFocused ? document.activeElement : null
      last = { focused: element, place: findPlace(element) }
      lastWordsUntil = performance.now() + WORDS_TIMEOUT_MS
      return last.place !== null
    },
    /** The next words are those that were spoken last. */
    goOn() {
      focused = last.focused
      place = last.place
    },
    expectWords() {
      expectedUntil = performance.now() + PASTE_TIMEOUT_MS
      return readContext()
    },
    /** Whoever has gone on to another window has left every text here. */
    findLeft(isAway: boolean) {
      const isThere = !isAway && hasFocus()
      const left = isThere && readComposingNode() !== null ? null : place?.findLeft(isThere)
      if (!left) return null
      return {
        ...left,
        write(words: string) {
          const stop = letLastFollow()
          left.write(words)
          stop()
        },
      }
    },
  })

  function onPaste(event: ClipboardEvent): void {
    const { clipboardData } = event
    if (!event.isTrusted || performance.now() > expectedUntil) return
    expectedUntil = 0
    setTimeout(letLastFollow())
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

  /** Enter in an empty item would end the list, though its words are only on their way. */
  function onKeyDown(event: KeyboardEvent): void {
    const isPlainEnter = event.key === 'Enter' && !event.isComposing && !event.shiftKey && !isCommandHeld(event)
    if (!isPlainEnter || performance.now() > lastWordsUntil || document.activeElement !== last.focused) return
    if (!last.place?.beginNextItem?.()) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  window.addEventListener('keydown', onKeyDown, { capture: true })
  window.addEventListener('paste', onPaste, { capture: true })
}
