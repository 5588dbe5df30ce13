import { isEditableTarget } from './page-situation'

/** These stay around a part of their text, while a word from a list or a table is only a word. */
const LASTING = 'a[href*=":"], b, code, del, em, h1, h2, h3, h4, h5, h6, i, pre, s, strong, sub, sup, u'
const GROUPS = 'ol, table, ul'
const LEAVES = 'br, hr, img, input[type="checkbox"]'
const STRUCTURE = `${LASTING}, ${GROUPS}, ${LEAVES}, blockquote, li, p, tbody, td, th, thead, tr`
const ATTRIBUTES =
  'href src alt title type checked start value colspan rowspan data-type data-checked data-latex'.split(' ')

/**
 * The browser copies text with the colours, fonts and sizes that it has on the page, such as white letters on black. This
 * copies its structure alone. Editors and fields copy by themselves.
 */
export function installCopyWithoutLooks(): void {
  document.addEventListener('copy', (event) => {
    const selection = document.getSelection()
    if (event.defaultPrevented || !selection || selection.isCollapsed || isEditableTarget(event.target)) return
    event.clipboardData?.setData('text/plain', selection.toString())
    event.clipboardData?.setData('text/html', structureOf(selection.getRangeAt(0)))
    event.preventDefault()
  })
}

function structureOf(range: Range): string {
  // In the page's own document, the copied pictures would load.
  const page = document.implementation.createHTMLDocument()

  function copy(node: Node): Node[] {
    if (!range.intersectsNode(node)) return []
    if (node instanceof Text) return copyText(node)
    if (!(node instanceof Element)) return []
    const { display, userSelect } = getComputedStyle(node)
    if (display === 'none' || (node.matches(LEAVES) && userSelect === 'none')) return []
    if (node.matches('[data-latex]')) return [copyFormula(node)]
    const content = [...node.childNodes].flatMap(copy)
    if (content.length === 0 && !node.matches(`${LEAVES}, td, th`)) return []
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
    const lines = selected.split('\n').flatMap((line) => [page.createElement('br'), page.createTextNode(line)])
    return lines.slice(1)
  }

  function copyFormula(formula: Element): Element {
    const sign = formula.getAttribute('data-type') === 'block-math' ? '$$' : '$'
    return wrap(formula, [`${sign}${formula.getAttribute('data-latex')}${sign}`])
  }

  function wrap(source: Element, content: (Node | string)[]): Element {
    const element = page.createElement(source.localName)
    // Of the classes, only the one that names a code's language means something elsewhere.
    for (const name of source.matches('code[class]') ? ['class'] : ATTRIBUTES) {
      const value = source.getAttribute(name)
      if (value !== null) element.setAttribute(name, value)
    }
    // The alignment of a column is the author's.
    if (source instanceof HTMLTableCellElement) element.style.textAlign = source.style.textAlign
    element.append(...content)
    return element
  }

  const { commonAncestorContainer: common } = range
  const innermost = common instanceof Element ? common : common.parentElement
  const root = innermost?.matches('tbody, thead, tr') ? innermost.closest('table') : innermost
  let content = [...(root?.childNodes ?? [])].flatMap(copy)
  for (let around = root; around; around = around.parentElement) {
    if (around.matches(LASTING) || (around === root && around.matches(GROUPS))) content = [wrap(around, content)]
  }
  page.body.append(...content)
  return page.body.innerHTML
}
