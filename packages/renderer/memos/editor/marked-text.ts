import type { Node } from '@tiptap/pm/model'

/** What is marked in a memo that is only shown: the text of the whole memo, and where in it the marked part is. */
export interface MarkedText {
  readonly text: string
  readonly start: number
  readonly end: number
  /** Otherwise what is typed or pasted replaces it. If nothing comes, it stays. */
  readonly isDeleted: boolean
}

/** Stands for a formula or a picture. */
const OBJECT = '\ufffc'
const OBJECTS = '.math-view, .held-picture, img'

/** Selects only what is marked in the memo. Returns whether that is all that was marked. */
function selectWithin(memo: Element, selection: Selection): boolean {
  const readWords = () => selection.toString().replace(/\s+/g, '')
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection
  const words = readWords()
  const marked = selection.getRangeAt(0)
  const part = document.createRange()
  part.selectNodeContents(memo)
  if (part.compareBoundaryPoints(Range.START_TO_START, marked) < 0) {
    part.setStart(marked.startContainer, marked.startOffset)
  }
  if (part.compareBoundaryPoints(Range.END_TO_END, marked) > 0) part.setEnd(marked.endContainer, marked.endOffset)
  const [first, last] = [part.startContainer, part.endContainer].map((node) => node.parentElement?.closest(OBJECTS))
  if (first) part.setStartBefore(first)
  if (last) part.setEndAfter(last)
  selection.removeAllRanges()
  selection.addRange(part)
  if (readWords() === words) return true
  if (anchorNode && focusNode) selection.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset)
  return false
}

/** Nothing if the marked text reaches out of the memo, or ends within a formula. */
export function readMarkedText(card: Element, isDeleted: boolean): MarkedText | undefined {
  const selection = window.getSelection()
  const memo = card.querySelector('[data-selectable]')
  if (memo === null || selection === null || selection.isCollapsed || !selectWithin(memo, selection)) return
  const part = selection.getRangeAt(0)
  const readUntil = (node: globalThis.Node, offset: number) => {
    const read = document.createRange()
    read.setStart(memo, 0)
    read.setEnd(node, offset)
    const content = read.cloneContents()
    for (const header of content.querySelectorAll('.code-frame-header')) header.remove()
    for (const object of content.querySelectorAll(OBJECTS)) object.replaceWith(OBJECT)
    return content.textContent
  }
  const start = readUntil(part.startContainer, part.startOffset).length
  const end = readUntil(part.endContainer, part.endOffset).length
  return start < end ? { text: readUntil(memo, memo.childNodes.length), start, end, isDeleted } : undefined
}

/** Where the marked text is in the memo's document. Nothing if that has another text by now, so that no other words go. */
export function findMarkedText(doc: Node, { text, start, end }: MarkedText): { from: number; to: number } | undefined {
  let [length, from, to] = [0, 0, 0]
  let isSame = true
  doc.descendants((node, position) => {
    if (!node.isLeaf || /^(hardBreak|horizontalRule)$/.test(node.type.name)) return
    const characters: string = node.text ?? node.attrs.emoji ?? OBJECT
    for (let index = 0; index < characters.length; index++) {
      // An open memo keeps spaces at the end of its lines, which are not shown.
      if (characters[index] !== text[length]) isSame &&= characters[index]?.trim() === ''
      else {
        const place = position + (node.isText ? index : 0)
        if (length === start) from = place
        length++
        if (length === end) to = place + 1
      }
    }
  })
  return isSame && length === text.length ? { from, to } : undefined
}
