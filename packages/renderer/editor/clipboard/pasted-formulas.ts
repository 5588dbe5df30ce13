import { toPlainText } from '../memo-markdown/plain-text'
import { readBlocks } from './copied-text'

/** Gives the formulas of other pages the form that the schema reads. As mere text, "½gt²" would read "12gt2". */
export function restoreFormulas(page: Document): void {
  // Encyclopedias show pictures of their formulas, most of them right behind the formula itself, which stays unseen.
  for (const picture of page.querySelectorAll('img[alt^="{\\\\displaystyle "]')) {
    const { previousSibling } = picture
    if (previousSibling instanceof Element && previousSibling.querySelector('math') !== null) picture.remove()
    else picture.replaceWith(createFormula(page, tidyLatex(picture.getAttribute('alt') ?? ''), false))
  }
  for (const math of page.querySelectorAll('math')) {
    const source = math.querySelector('annotation[encoding="application/x-tex"]')?.textContent
    const latex = tidyLatex(source ?? math.getAttribute('alttext') ?? toLatex(math))
    const isBlock = math.getAttribute('display') === 'block' || math.closest('.katex-display') !== null
    // KaTeX draws each formula a second time, for the eye.
    const whole = math.closest('.katex') ?? math
    whole.replaceWith(createFormula(page, latex, isBlock))
  }
}

/** Browsers copy a formula as text with every sign on a line of its own. Where there is one, the text is read from the HTML. */
export function spellFormulas(text: string, html: string): string {
  if (!html.includes('<math')) return text
  const page = new DOMParser().parseFromString(html, 'text/html')
  restoreFormulas(page)
  return toPlainText(readBlocks(page.body))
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
