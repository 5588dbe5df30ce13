import { normalizePastedTables } from '../extensions/table'
import { restoreFormulas } from './pasted-formulas'

const BLOCK = 'p, div, ul, ol, table, blockquote, pre, h1, h2, h3, h4, h5, h6'

const withoutSpaces = (text: string) => text.replace(/^<meta[^>]*>|\s/g, '')

/** Code editors copy plain text, and beside it the same lines in their colours. Some PDF viewers call the text itself HTML. */
export function isPlainTextIn(html: string, text: string): boolean {
  if (html !== '' && withoutSpaces(html) === withoutSpaces(text)) return true
  const { children } = new DOMParser().parseFromString(html, 'text/html').body
  const [root] = children
  return children.length === 1 && root instanceof HTMLDivElement && root.style.whiteSpace === 'pre'
}

/** Gives HTML from another page, a reply or a shown memo the forms that the schema reads. */
export function normalizePastedHtml(html: string): string {
  // What was copied from an editor has them already, and may be a few cells from the middle of a table.
  if (html.includes('data-pm-slice')) return html
  const page = new DOMParser().parseFromString(html, 'text/html')
  // A picture on the disk of whoever copied it can never show.
  for (const image of page.querySelectorAll('img[src^="file:" i]')) image.remove()
  restoreFormulas(page)
  // A picture is a block of its own, and would leave its paragraph behind as an empty line.
  for (const line of page.querySelectorAll('p:has(> img:only-child):not(li p, td p, th p)'))
    if (!/\S/.test(line.textContent)) line.replaceWith(...line.childNodes)
  removeEmptyLines(page)
  shiftDigits(page)
  restoreLists(page)
  normalizePastedTables(page)
  // An item begins with words. The heading would leave it behind as an empty one.
  for (const heading of page.querySelectorAll('li :is(h1, h2, h3, h4, h5, h6)')) {
    const words = page.createElement('strong')
    words.append(...heading.childNodes)
    const line = page.createElement('p')
    line.append(words)
    heading.replaceWith(line)
  }
  normalizeTasks(page)
  removeOwnLinks(page)
  // The browser copies the looks of these along: bold, underlined, struck through.
  for (const element of page.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6, a, a *, [data-type="taskItem"] p'))
    Object.assign(element.style, { fontWeight: '', textDecoration: '' })
  return page.body.innerHTML
}

/** Blocks are apart without an empty line between them. */
function removeEmptyLines(page: Document): void {
  function isBlockBeside(lineBreak: Element, side: 'previousSibling' | 'nextSibling'): boolean {
    let node = lineBreak[side]
    while (node instanceof Text && !/\S/.test(node.data)) node = node[side]
    return node instanceof Element && node.matches(BLOCK)
  }
  const lineBreaks = Array.from(page.querySelectorAll('br:not(pre br)'))
  for (const lineBreak of lineBreaks) if (isBlockBeside(lineBreak, 'previousSibling')) lineBreak.remove()
  for (const lineBreak of lineBreaks.reverse()) if (isBlockBeside(lineBreak, 'nextSibling')) lineBreak.remove()
  for (const line of page.querySelectorAll('* + p:not(:last-child, :has(img))'))
    if (!/\S/.test(line.textContent)) line.remove()
  // Without its line break, this still divides the text around it.
  for (const lineBreak of page.querySelectorAll('div:not(pre *) > br:only-child'))
    if (!/\S/.test(lineBreak.parentElement?.textContent ?? '')) lineBreak.remove()
}

const SHIFTED = { super: '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁼⁽⁾ⁿ', sub: '₀₁₂₃₄₅₆₇₈₉₊₋₋₌₍₎ₙ' }
const ON_THE_LINE = '0123456789+-−=()n'

/** A memo has no raised or lowered text, and on the line "10³" would read "103". Letters, as in "4th", stay readable. */
function shiftDigits(page: Document): void {
  // Some word processors leave no space between a footnote's number and its text, which may begin with a year.
  for (const number of page.querySelectorAll<HTMLElement>('a.sdfootnotesym, a.sdendnotesym'))
    number.style.verticalAlign = 'super'
  for (const element of page.querySelectorAll<HTMLElement>('sup, sub, [style*="vertical-align" i]')) {
    const align = { sup: 'super', sub: 'sub' }[element.localName] ?? element.style.verticalAlign
    if (align !== 'super' && align !== 'sub') continue
    const text = element.textContent.trim()
    const shifted = Array.from(text, (character) => SHIFTED[align][ON_THE_LINE.indexOf(character)])
    if (text !== '' && !shifted.includes(undefined)) element.textContent = shifted.join('')
  }
}

/** Some word processors write lists as paragraphs, each with its level in the style and its marker in the text. */
function restoreLists(page: Document): void {
  /** The open list of each level. */
  let lists: HTMLElement[] = []
  for (const line of page.querySelectorAll<HTMLElement>('p[style*="mso-list:" i]')) {
    const marker = line.querySelector('[style*="mso-list:ignore" i]')
    const label = marker?.textContent.trim() ?? ''
    // The second clause under the third is "3.2".
    const [number] = /\d+(?=\W*$)/.exec(label) ?? []
    marker?.remove()
    const level = Number(/level(\d)/.exec(line.getAttribute('style') ?? '')?.[1] ?? 1)
    if (line.previousElementSibling !== lists[0]) lists = []
    const kind = number || /\w[.)]$/.test(label) ? 'ol' : 'ul'
    lists.length = Math.min(lists.length, lists[level - 1]?.localName === kind ? level : level - 1)
    while (lists.length < level) {
      const list = page.createElement(kind)
      if (Number(number) > 1) list.setAttribute('start', String(number))
      const outer = lists.at(-1)
      if (outer === undefined) line.before(list)
      else (outer.lastElementChild ?? outer.appendChild(page.createElement('li'))).append(list)
      lists.push(list)
    }
    const item = page.createElement('li')
    item.append(...line.childNodes)
    lists.at(-1)?.append(item)
    line.remove()
  }
}

/** A list with check boxes is a list of tasks. */
function normalizeTasks(page: Document): void {
  // Some word processors draw the boxes.
  for (const picture of page.querySelectorAll('li[role="checkbox"] > img')) {
    const box = page.createElement('input')
    box.type = 'checkbox'
    box.toggleAttribute('checked', picture.parentElement?.getAttribute('aria-checked') === 'true')
    picture.replaceWith(box)
  }
  for (const box of page.querySelectorAll('li input[type="checkbox"]')) {
    const item = box.closest('li')
    const list = item?.parentElement
    if (item == null || !(list instanceof HTMLUListElement)) continue
    list.dataset.type = 'taskList'
    for (const { dataset } of list.querySelectorAll<HTMLElement>(':scope > li')) dataset.type = 'taskItem'
    item.dataset.checked = String(box.hasAttribute('checked'))
  }
}

/** Such as those of a reply's footnotes, which lead nowhere once they are in a memo. */
function removeOwnLinks(page: Document): void {
  const { protocol, host } = window.location
  for (const link of page.querySelectorAll('a'))
    if (link.href.startsWith(`${protocol}//${host}/`)) link.removeAttribute('href')
}
