import createSanitizer, { type DOMPurify } from 'dompurify'
import { isBrowserEnvironment } from '#renderer/foundation/browser/page-situation'
import { escapeHtml } from '#renderer/markdown/escape-html'
import { loadMathTypesetter, mathTypesetterStore } from '#renderer/markdown/math/math-typesetter'
import { pictureRuleVersion } from '#renderer/markdown/pictures/picture-rule'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { readMemo } from '../memo-markdown/read-memo'
import { toMemoHtml } from './memo-html'

const MAX_CACHED_CHARACTERS = 4_000_000

/** By language, the pictures that may load, and markdown; oldest first. */
const cache = new Map<string, string>()
let cachedCharacters = 0

/**
 * Returns sanitised HTML. Until the math typesetter has loaded, formulas show their source; ask again when
 * `mathTypesetterStore` changes.
 */
export function renderStaticMemoHtml(markdown: string): string {
  if (markdown.trim() === '' || !isBrowserEnvironment()) return ''
  const key = `${getCurrentLocale()} ${pictureRuleVersion.get()}\n${markdown}`
  const cached = cache.get(key)
  if (cached !== undefined) return cached

  const typeset = mathTypesetterStore.get()
  let awaitsTypesetter = false
  const html = sanitize(
    toMemoHtml(readMemo(markdown), (latex, display) => {
      awaitsTypesetter = typeset === null
      return `<span${display ? ' class="math-display"' : ''}>${typeset?.(latex, display) ?? escapeHtml(latex)}</span>`
    }),
  )
  if (awaitsTypesetter) loadMathTypesetter()
  else remember(key, html)
  return html
}

function remember(key: string, html: string): void {
  cache.set(key, html)
  cachedCharacters += key.length + html.length
  for (const [oldKey, oldHtml] of cache) {
    if (cachedCharacters <= MAX_CACHED_CHARACTERS) return
    cache.delete(oldKey)
    cachedCharacters -= oldKey.length + oldHtml.length
  }
}

let inert: { sanitizer: DOMPurify; page: Document } | undefined

/** The HTML is parsed in a document that loads nothing and runs nothing. One document and one setup serve all memos. */
function sanitize(html: string): string {
  if (inert === undefined) {
    inert = { sanitizer: createSanitizer(window), page: document.implementation.createHTMLDocument() }
    // Without the two tags a formula's source spills into its MathML.
    inert.sanitizer.setConfig({ IN_PLACE: true, ADD_TAGS: ['semantics', 'annotation'], ADD_ATTR: ['contenteditable'] })
  }
  const container = inert.page.createElement('div')
  container.innerHTML = html
  inert.sanitizer.sanitize(container)
  return container.innerHTML
}
