import { normalizePastedTables } from '../extensions/table'
import { restoreFormulas } from './pasted-formulas'

const BLOCK = 'p, div, ul, ol, table, blockquote, pre, h1, h2, h3, h4, h5, h6, hr'
/** What a chat program or a mail has instead of the character. */
const NAME_OF_EMOJI = /^(?::[\w+-]+:|[^\p{L}\s]*[\p{Extended_Pictographic}\p{RI}][^\p{L}\s]*)$/u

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
  // What was copied from an editor has them already, and may be a few cells from the middle of a table. Its lines keep
  // their last break, which the framework leaves out where nothing follows.
  if (html.includes('data-pm-slice')) return html.replace(/<br>(?=<\/)/g, '<br><!---->')
  const page = new DOMParser().parseFromString(html, 'text/html')
  // A picture on the disk of whoever copied it can never show, and a dot only tells the sender of a mail who reads it.
  for (const image of page.querySelectorAll('img[src^="file:" i], img[width="1"][height="1"]')) image.remove()
  for (const image of page.querySelectorAll('img')) if (NAME_OF_EMOJI.test(image.alt)) image.replaceWith(image.alt)
  restoreFormulas(page)
  separateLines(page)
  // A picture is a block of its own, and would leave its paragraph behind as an empty line.
  for (const line of page.querySelectorAll('p:has(> img:only-child):not(li p, td p, th p)'))
    if (!/\S/.test(line.textContent)) line.replaceWith(...line.childNodes)
  removeEmptyLines(page)
  shiftDigits(page)
  unwrapPoints(page)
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
  // It begins with a line, and would leave a picture, table or other list behind.
  for (const block of page.querySelectorAll('li :is(blockquote, hr, img, ol, pre, table, ul)')) {
    const item = block.closest('li')
    if (item === null || item.closest('td, th') !== null || item.firstElementChild?.localName === 'p') continue
    const words = page.createRange()
    words.setStart(item, 0)
    words.setEndBefore(block)
    if (!/\S/.test(words.toString())) item.prepend(page.createElement('p'))
  }
  removeOwnLinks(page)
  // The browser copies the looks of these along: bold, underlined, struck through.
  for (const element of page.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6, a, a *, [data-type="taskItem"] p'))
    Object.assign(element.style, { fontWeight: '', textDecoration: '' })
  // Browsers do not show the last line break of a code.
  const normalized = page.body.innerHTML.replace(/\n(?=(?:<\/\w+>)*<\/pre>)/g, '')
  // Without the frame, loose words below a block would lose the spaces between them.
  return page.body.querySelector(BLOCK) ? `<div>${normalized}</div>` : normalized
}

/** What is next to an element, but for the spaces between them. */
function besides(element: Element, side: 'previousSibling' | 'nextSibling'): Node | null {
  let node = element[side]
  while (node instanceof Text && !/\S/.test(node.data)) node = node[side]
  return node
}

/** Lines that are blocks only by their style, or within code, would run into each other. */
function separateLines(page: Document): void {
  for (const line of page.querySelectorAll<HTMLElement>('span:not(pre *)')) {
    if (line.style.display !== 'block') continue
    const before = besides(line, 'previousSibling')
    const after = besides(line, 'nextSibling')
    if (before && before.nodeName !== 'BR') line.before(page.createElement('br'))
    if (after && after.nodeName !== 'BR') line.after(page.createElement('br'))
  }
  for (const line of Array.from(page.querySelectorAll<HTMLElement>('pre :is(div, span)')).reverse()) {
    if (line.localName !== 'div' && line.style.display !== 'block') continue
    const isEnded = /^(?:\n|$)/.test(line.nextSibling?.textContent ?? '')
    line.replaceWith(`${line.textContent}${isEnded ? '' : '\n'}`)
  }
}

/** Blocks are apart without an empty line between them. Those of a memo are its own. */
function removeEmptyLines(page: Document): void {
  function isBlockBeside(lineBreak: Element, side: 'previousSibling' | 'nextSibling'): boolean {
    // The last line break of a block does not show.
    const node = besides(lineBreak, side) ?? (side === 'nextSibling' ? lineBreak.parentNode : null)
    return node instanceof Element && node.matches(BLOCK)
  }
  const lineBreaks = Array.from(page.querySelectorAll('br:not(pre br)'))
  for (const lineBreak of lineBreaks) if (isBlockBeside(lineBreak, 'previousSibling')) lineBreak.remove()
  for (const lineBreak of lineBreaks.reverse()) if (isBlockBeside(lineBreak, 'nextSibling')) lineBreak.remove()
  for (const line of page.querySelectorAll('* + p:not(:last-child, :has(img), [data-type="line"])'))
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

/** On the web, word processors and chats write each point or level as a list of its own, and its level in an attribute. */
function unwrapPoints(page: Document): void {
  for (const item of page.querySelectorAll<HTMLElement>('li[data-aria-level], li[data-stringify-indent]')) {
    const list = item.parentElement
    const { ariaLevel, stringifyIndent } = item.dataset
    const line = page.createElement('p')
    line.setAttribute('style', `mso-list: level${ariaLevel ?? Number(stringifyIndent) + 1}`)
    const marker = page.createElement('span')
    marker.setAttribute('style', 'mso-list:ignore')
    if (list instanceof HTMLOListElement) marker.textContent = `${list.start}.`
    line.append(marker, ...item.childNodes)
    const wrapper = list?.closest('.ListContainerWrapper') ?? list
    wrapper?.before(line)
    item.remove()
    if (list?.children.length === 0) wrapper?.remove()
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
  function createBox(isChecked: boolean): HTMLInputElement {
    const box = page.createElement('input')
    box.type = 'checkbox'
    box.toggleAttribute('checked', isChecked)
    return box
  }
  // Some word processors draw the boxes, and some notes write them.
  for (const picture of page.querySelectorAll('li[role="checkbox"] > img'))
    picture.replaceWith(createBox(picture.parentElement?.getAttribute('aria-checked') === 'true'))
  for (const { firstChild: words } of page.querySelectorAll('ul > li')) {
    const mark = words instanceof Text && /^\s*\[([ x])\]\s+/.exec(words.data)
    if (!mark) continue
    words.before(createBox(mark[1] === 'x'))
    words.deleteData(0, mark[0].length)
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
