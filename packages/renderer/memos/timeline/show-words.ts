import { onNextInput } from '#renderer/shell/frame/panes'
import { foldText, unfoldedLength } from '#shared/text/fold-text'

const MARK = 'sought-words'
/** The rows that come into view are measured only then, which moves the others. */
const SETTLING_FRAMES = 20
const LINE_PX = 24

/** Leads to where a memo has these folded words, and marks them until the user does something. */
export function showWords(card: HTMLElement, words: string, viewport: HTMLElement): void {
  const text = card.querySelector<HTMLElement>('.memo-text')
  const found = findWords(text ?? card, words)
  if (text?.isContentEditable) {
    // Who was writing in this memo goes on behind the words.
    text.focus({ preventScroll: true })
    if (found !== undefined) getSelection()?.collapse(found.endContainer, found.endOffset)
  } else card.focus({ preventScroll: true })
  if (found !== undefined && 'highlights' in CSS) CSS.highlights.set(MARK, new Highlight(found))

  let frames = SETTLING_FRAMES
  function keepInView(): void {
    const { top } = (found ?? card).getBoundingClientRect()
    const view = viewport.getBoundingClientRect()
    if (top < view.top || top > view.bottom - LINE_PX) viewport.scrollTop += top - view.top - view.height / 3
    frames -= 1
    if (frames > 0 && !found?.collapsed) requestAnimationFrame(keepInView)
  }
  keepInView()
  onNextInput(() => {
    frames = 0
    if ('highlights' in CSS) CSS.highlights.delete(MARK)
  })
}

function findWords(root: Element, words: string): Range | undefined {
  const text = root.textContent
  const at = foldText(text).indexOf(words)
  if (at === -1) return undefined
  const range = document.createRange()
  const [first, afterFirst] = locate(root, unfoldedLength(text, at + 1))
  range.setStart(first, afterFirst - 1)
  range.setEnd(...locate(root, unfoldedLength(text, at + words.length)))
  return range
}

function locate(root: Element, offset: number): [node: Node, offset: number] {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  let rest = offset
  for (let node = texts.nextNode(); node instanceof Text; node = texts.nextNode()) {
    if (rest <= node.length) return [node, rest]
    rest -= node.length
  }
  return [root, root.childNodes.length]
}
