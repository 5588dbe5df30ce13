import { isEditableTarget } from '#renderer/foundation/browser/page-situation'
import { appendInline, createNode, type MemoNode } from '../memo-markdown/memo-document'
import { toPlainText } from '../memo-markdown/plain-text'

/** These stay around a part of their text, while a word from a list or a table is only a word. */
const LASTING = 'a[href*=":"], b, code, del, em, h1, h2, h3, h4, h5, h6, i, pre, s, strong, sub, sup, u'
const GROUPS = 'ol, table, ul'
const LEAVES = 'br, hr, img, input[type="checkbox"]'
const KEPT_EMPTY = `${LEAVES}, td, th`
const STRUCTURE = `${LASTING}, ${GROUPS}, ${KEPT_EMPTY}, blockquote, li, p, tbody, thead, tr`
const ATTRIBUTES =
  'href src alt title type checked start value colspan rowspan data-type data-checked data-latex'.split(' ')

const isEmptyLine = ({ localName, innerHTML }: Element) => localName === 'p' && innerHTML === '<br>'

/**
 * The browser copies text with the colours, fonts and sizes that it has on the page, such as white letters on black. This
 * copies its structure alone. Editors and fields copy by themselves.
 */
export function installCopyWithoutLooks(): void {
  document.addEventListener('copy', (event) => {
    const selection = document.getSelection()
    if (event.defaultPrevented || !selection || selection.isCollapsed || isEditableTarget(event.target)) return
    const structure = structureOf(selection.getRangeAt(0))
    // Where there are only lines, the browser knows best how far apart they are.
    const isFormatted = structure.querySelector(':not(div, br, [style^="white-space"])') !== null
    const text = isFormatted ? toPlainText(readBlocks(structure)) : selection.toString()
    event.clipboardData?.setData('text/plain', text)
    event.clipboardData?.setData('text/html', structure.innerHTML)
    event.preventDefault()
  })
}

function structureOf(range: Range): Element {
  // In the page's own document, the copied pictures would load.
  const page = document.implementation.createHTMLDocument()

  function copy(node: Node): Node[] {
    if (!range.intersectsNode(node)) return []
    if (node instanceof Text) return copyText(node)
    if (!(node instanceof Element)) return []
    const { display, userSelect } = getComputedStyle(node)
    // A sheet's row numbers would move the figures into the next column.
    if (display === 'none' || (node.matches(KEPT_EMPTY) && userSelect === 'none')) return []
    if (node.matches('[data-latex]')) return [copyFormula(node)]
    if (node.matches('.held-picture')) return [copyHeldPicture(node)]
    const content = [...node.childNodes].flatMap(copy)
    if (content.length === 0 && !node.matches(KEPT_EMPTY)) return []
    if (node.matches(STRUCTURE)) return [wrap(node, content)]
    return /^(inline|contents)/.test(display) ? content : [wrap(page.createElement('div'), content)]
  }

  function copyText(text: Text): Node[] {
    const { userSelect, whiteSpace } = getComputedStyle(text.parentElement ?? document.body)
    if (userSelect === 'none') return []
    const end = text === range.endContainer ? range.endOffset : text.length
    const selected = text.data.slice(text === range.startContainer ? range.startOffset : 0, end)
    if (selected === '') return []
    if (!/pre|break/.test(whiteSpace) || text.parentElement?.closest('pre')) return [page.createTextNode(selected)]
    const lines = selected.split('\n').flatMap((line) => [page.createElement('br'), copySpaces(line)])
    return lines.slice(1)
  }

  /** Without its indentation, a copied configuration file is broken. */
  function copySpaces(line: string): Node {
    if (!/\t| {2}/.test(line)) return page.createTextNode(line)
    const element = page.createElement('span')
    element.style.whiteSpace = 'pre-wrap'
    element.append(line)
    return element
  }

  function copyFormula(formula: Element): Element {
    const sign = formula.getAttribute('data-type') === 'block-math' ? '$$' : '$'
    return wrap(formula, [`${sign}${formula.getAttribute('data-latex')}${sign}`])
  }

  /** What waits for a click is still the picture. */
  function copyHeldPicture(held: Element): Element {
    const image = page.createElement('img')
    image.src = held.querySelector('.held-picture-address')?.textContent ?? ''
    image.alt = held.querySelector('span:not([class])')?.textContent ?? ''
    return image
  }

  function wrap(source: Element, content: (Node | string)[]): Element {
    const element = page.createElement(source.localName)
    // Of the classes, only the one that names a code's language means something elsewhere.
    for (const name of source.matches('code[class]') ? ['class'] : ATTRIBUTES) {
      const value = source.getAttribute(name)
      if (value !== null) element.setAttribute(name, value)
    }
    // Many lists of a page are no lists to the eye.
    if (source.matches('ol, ul') && getComputedStyle(source).listStyleType === 'none' && !source.querySelector('input'))
      element.setAttribute('style', 'list-style: none')
    // The alignment of a column is the author's.
    if (source instanceof HTMLTableCellElement) element.style.textAlign = source.style.textAlign
    element.append(...content)
    if (isEmptyLine(element)) element.dataset.type = 'line'
    return element
  }

  const { commonAncestorContainer: common } = range
  const innermost = common instanceof Element ? common : common.parentElement
  const whole = innermost?.closest('[data-latex]')?.parentElement
  const root = whole ?? (innermost?.matches('tbody, thead, tr') ? innermost.closest('table') : innermost)
  let content = [...(root?.childNodes ?? [])].flatMap(copy)
  for (let around = root; around; around = around.parentElement) {
    if (around.matches(LASTING) || (around === root && around.matches(GROUPS))) content = [wrap(around, content)]
  }
  page.body.append(...content)
  return page.body
}

const CONTAINERS: Readonly<Record<string, string>> = {
  blockquote: 'blockquote',
  li: 'listItem',
  ol: 'orderedList',
  table: 'table',
  td: 'tableCell',
  th: 'tableCell',
  tr: 'tableRow',
  ul: 'bulletList',
}

const LINES = /^(article|d[dlt]|div|figure|section|tbody|thead)$/

/** Reads what a page shows as a memo, so that it gives the same plain text as an editor. */
export function readBlocks(parent: Element): MemoNode[] {
  const blocks: MemoNode[] = []
  let words: MemoNode[] = []

  function endParagraph(): void {
    while (words.at(-1)?.type === 'hardBreak') words.pop()
    if (words.length > 0) blocks.push(createNode('paragraph', words))
    words = []
  }

  function addBlock(type: string, content: MemoNode[], attrs?: MemoNode['attrs']): void {
    endParagraph()
    blocks.push(createNode(type, content, attrs))
  }

  function endLine(): void {
    if (words.length > 0 && words.at(-1)?.type !== 'hardBreak') words.push({ type: 'hardBreak' })
  }

  function readText({ data, parentElement }: Text): void {
    const isFirst = words.length === 0 || words.at(-1)?.type === 'hardBreak'
    const keepsSpaces = parentElement?.style.whiteSpace === 'pre-wrap'
    const text = keepsSpaces ? data : data.replace(/[ \t\n]+/g, ' ').replace(isFirst ? /^ / : '', '')
    appendInline(words, { type: 'text', text, marks: parentElement?.closest('del, s') ? [{ type: 'strike' }] : [] })
  }

  function readElement(element: Element): void {
    const { localName: name } = element
    const container = CONTAINERS[name]
    const latex = element.getAttribute('data-latex')
    if (latex !== null && element.matches('[data-type="block-math"]')) addBlock('blockMath', [], { latex })
    else if (latex !== null) words.push({ type: 'inlineMath', attrs: { latex } })
    else if (name === 'pre') addBlock('codeBlock', [{ type: 'text', text: element.textContent }])
    else if (name === 'hr') addBlock('horizontalRule', [])
    else if (name === 'img') appendInline(words, { type: 'text', text: element.getAttribute('alt') ?? '' })
    else if (name === 'br') words.push({ type: 'hardBreak' })
    else if (isEmptyLine(element)) addBlock('paragraph', [])
    else if (container !== undefined && element.closest<HTMLElement>('ol, ul')?.style.listStyleType !== 'none') {
      const box = element.querySelector('input')
      const isTask = name === 'li' && (element.hasAttribute('data-checked') || box?.closest('li') === element)
      const checked = element.getAttribute('data-checked') === 'true' || box?.checked
      const start = Number(element.getAttribute('start') ?? 1)
      addBlock(isTask ? 'taskItem' : container, readBlocks(element), { checked, start })
    } else {
      const end = /^(p|h\d|li|ol|ul)$/.test(name) ? endParagraph : LINES.test(name) ? endLine : () => {}
      end()
      readChildren(element)
      end()
    }
  }

  function readChildren(element: Element): void {
    for (const node of element.childNodes) {
      if (node instanceof Text) readText(node)
      else if (node instanceof Element && node.localName !== 'style') readElement(node)
    }
  }

  readChildren(parent)
  endParagraph()
  return blocks
}
