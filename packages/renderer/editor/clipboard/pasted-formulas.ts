/** The formulas that another page has written as such, each with all that draws it. */
function findFormulas(page: Document) {
  return Array.from(page.querySelectorAll('math'), (math) => {
    const source = math.querySelector('annotation[encoding="application/x-tex"]')?.textContent
    return {
      // KaTeX draws each formula a second time, for the eye.
      whole: math.closest('.katex') ?? math,
      latex: tidyLatex(source ?? math.getAttribute('alttext') ?? toLatex(math)),
      isBlock: math.getAttribute('display') === 'block' || math.closest('.katex-display') !== null,
    }
  })
}

/** Encyclopedias show pictures of their formulas, most of them right behind the formula itself, which stays unseen. */
function findPictures(page: Document) {
  return Array.from(page.querySelectorAll('img[alt^="{\\\\displaystyle "]'), (picture) => {
    const { previousSibling } = picture
    const isRepeated = previousSibling instanceof Element && previousSibling.querySelector('math') !== null
    return { picture, source: picture.getAttribute('alt') ?? '', isRepeated }
  })
}

/** Gives the formulas of other pages the form that the schema reads. As mere text, "½gt²" would read "12gt2". */
export function restoreFormulas(page: Document): void {
  for (const { picture, source, isRepeated } of findPictures(page)) {
    if (isRepeated) picture.remove()
    else picture.replaceWith(createFormula(page, tidyLatex(source), false))
  }
  for (const { whole, latex, isBlock } of findFormulas(page)) whole.replaceWith(createFormula(page, latex, isBlock))
}

const GAP = '[\\s\\u200B]*'
const signsOf = (text: string) => text.replace(/[\s\u200B]/g, '')
const patternOf = (signs: string) => Array.from(signs, (sign) => sign.replace(/[\\^$.*+?()[\]{}|]/, '\\$&')).join(GAP)

/** Browsers copy a formula as text with every sign on a line of its own. This writes it as LaTeX instead. */
export function spellFormulas(text: string, html: string): string {
  if (!html.includes('<math')) return text
  const page = new DOMParser().parseFromString(html, 'text/html')
  let copied = text
  for (const { picture, source, isRepeated } of findPictures(page)) {
    if (!isRepeated) continue
    picture.remove()
    copied = copied.replace(source, '')
  }
  for (const picture of page.querySelectorAll('img')) picture.replaceWith(picture.alt)
  const range = page.createRange()
  let spelled = ''
  let end = 0
  // A formula may be a single letter, which also stands in the words before it.
  let lead = ''
  for (const { whole, latex } of findFormulas(page)) {
    range.setEndBefore(whole)
    lead = (lead + signsOf(range.toString())).slice(-12)
    range.setStartBefore(whole)
    const signs = signsOf(whole.textContent)
    const pattern = new RegExp(`(?<=${patternOf(lead)}${GAP})(${GAP})${patternOf(signs)}(${GAP})`, 'g')
    pattern.lastIndex = end
    const found = pattern.exec(copied)
    if (signs === '' || found === null) continue
    const [, before = '', after = ''] = found
    const gapOf = (part: string, gap: string) => (/\n\s*\n/.test(part) ? '\n\n' : part && gap)
    spelled += `${copied.slice(end, found.index)}${gapOf(before, ' ')}$${latex}$${gapOf(after, endsLine(whole) ? '\n' : ' ')}`
    end = pattern.lastIndex
  }
  return spelled + copied.slice(end)
}

/** Whether the formula is the last thing in its point or row. */
function endsLine(formula: Element): boolean {
  const line = formula.closest('p, li, tr, dt, dd, div')
  if (line === null) return false
  const rest = formula.ownerDocument.createRange()
  rest.setStartAfter(formula)
  rest.setEnd(line, line.childNodes.length)
  return signsOf(rest.toString()) === ''
}

function tidyLatex(source: string): string {
  const [, shown = source] = /^\s*\{\\displaystyle (.*)\}\s*$/s.exec(source) ?? []
  return shown.replace(/\s+/g, ' ').trim()
}

function createFormula(page: Document, latex: string, isBlock: boolean): HTMLElement {
  const formula = page.createElement('span')
  Object.assign(formula.dataset, { type: isBlock ? 'block-math' : 'inline-math', latex })
  formula.textContent = `$${latex}$`
  return formula
}

const ALPHABETS: Readonly<Record<string, string>> = { normal: 'mathrm', bold: 'mathbf', 'double-struck': 'mathbb' }
const ACCENTS: Readonly<Record<string, string>> = {
  '⃗': 'vec',
  '→': 'vec',
  '^': 'hat',
  ˆ: 'hat',
  '~': 'tilde',
  '˜': 'tilde',
  '˙': 'dot',
  '¨': 'ddot',
  ˉ: 'bar',
  '¯': 'bar',
  '‾': 'overline',
}

/** Browsers copy how a formula is built, but not the LaTeX beside it. */
function toLatex(element: Element): string {
  const words = element.textContent
    .replace(/[\u2061-\u2064]/g, '')
    .replace(/[#$%&_{}]/g, '\\$&')
    .replace(/∣/g, '|')
    .replace(/∥/g, '\\|')
  const text = words.trim()
  const parts = Array.from(element.children, toLatex)
  const [a = '', b = '', c = ''] = parts
  const base = /^(\d+|.)$/u.test(a) ? a : `{${a}}`
  const alphabet = ALPHABETS[element.getAttribute('mathvariant') ?? '']
  const isOperator = element.firstElementChild?.localName === 'mo'
  switch (element.localName) {
    case 'mi':
      if (/^[a-z]{2,}$/i.test(text)) return `\\operatorname{${text}}`
      return alphabet && /^[a-z]$/i.test(text) ? `\\${alphabet}{${text}}` : text
    case 'mn':
    case 'mo':
      return text.replace(/′/g, '\\prime ')
    case 'mtext':
      return text === '' ? '\\,' : `\\text{${words}}`
    case 'mspace':
      return '\\,'
    case 'mfrac':
      return element.getAttribute('linethickness')?.startsWith('0') ? `{${a} \\atop ${b}}` : `\\frac{${a}}{${b}}`
    case 'msqrt':
      return `\\sqrt{${parts.join('')}}`
    case 'mroot':
      return `\\sqrt[${b}]{${a}}`
    case 'msub':
      return `${base}_{${b}}`
    case 'msup':
      return `${base}^{${b}}`
    case 'msubsup':
      return `${base}_{${b}}^{${c}}`
    case 'munderover':
      return isOperator ? `${a}_{${b}}^{${c}}` : `\\overset{${c}}{\\underset{${b}}{${a}}}`
    case 'munder':
      return isOperator ? `${a}_{${b}}` : `\\underset{${b}}{${a}}`
    case 'mover':
      return ACCENTS[b] ? `\\${ACCENTS[b]}{${a}}` : `\\overset{${b}}{${a}}`
    case 'mtable':
      return `\\begin{matrix}${parts.join(' \\\\ ')}\\end{matrix}`
    case 'semantics':
      return a
    case 'mtr':
      return parts.join(' & ')
    default:
      // Brackets that grow with what they enclose. One of them may be missing.
      if (!element.firstElementChild?.matches('mo[fence="true"]')) return parts.join('')
      if (!element.lastElementChild?.matches('mo[fence="true"]')) parts.push('')
      return `\\left${a || '.'}${parts.slice(1, -1).join('')}\\right${parts.at(-1) || '.'}`
  }
}
