/*
 * Tokenizes HTML-like text in one pass from left to right. At each index the loop looks for a
 * template expression, then a comment, then a tag, and goes on where that piece ends; a character
 * that begins none of them stays plain. Scripts, styles and expressions are handed to other
 * languages through `embed`. The template languages differ from HTML just in the function that
 * finds an expression.
 */
import { embed, type Language, matchAt, type NestedAccess, offsetAfter, type TokenRange } from '../tokenize-by-rules'
import { findExpressionEnd } from './script-scanning'

/**
 * The attribute part steps over quoted values and `=>`, so the `>` in `a=">"` or in an arrow
 * function does not end the tag. The lookahead after the name keeps it from being matched in part.
 */
const TAG = /(<\/?)([A-Za-z][\w:.-]*)(?![\w:.-])((?:"[^"]*"|'[^']*'|[^"'<>]|=>)*)(?<!=)>/y
/**
 * Quoted values are the first choice, so that words inside them are not taken for attribute names.
 */
const ATTRIBUTE = /"[^"]*"|'[^']*'|(?<=\s)[:@A-Za-z_][\w:.-]*(?=[=\s]|\/?$)/g

/** Finds the script expression that begins at `index` in a template. */
type FindExpression = (text: string, index: number) => { start: number; end: number } | null

/**
 * For `{{ a }}` at index 0 the range is 2 to 5, so the braces stay outside. Without a closer it
 * reaches to the end of the text.
 */
function between(opener: string, closer: string): FindExpression {
  return (text, index) => {
    if (!text.startsWith(opener, index)) return null
    const end = text.indexOf(closer, index + opener.length)
    return { start: index + opener.length, end: end < 0 ? text.length : end }
  }
}

const findSvelteExpression: FindExpression = (text, index) => {
  const head = matchAt(/\{(?:[#:/@]\w+)?/y, text, index)?.[0]
  return head === undefined ? null : { start: index + head.length, end: findExpressionEnd(text, index + head.length) }
}

function tokenizeMarkup(text: string, nested: NestedAccess, findExpression?: FindExpression): TokenRange[] {
  const groups: TokenRange[][] = []
  // Elements whose closing tag was searched for in vain. The scan just moves forward, so a later
  // search would fail too; remembering the name spares many open `<script>` tags a search through
  // the whole rest.
  const unclosed = new Set<string>()

  function scanTag(index: number): number {
    const [whole, opener = '', name = '', attributes = ''] = matchAt(TAG, text, index) ?? []
    // A `<` that begins no complete tag is passed over as text.
    if (whole === undefined) return index + 1
    const nameEnd = index + opener.length + name.length
    groups.push([{ start: nameEnd - name.length, end: nameEnd, className: 'tag' }])
    if (opener === '</') return index + whole.length
    for (const { 0: token, index: offset } of attributes.matchAll(ATTRIBUTE)) {
      const start = nameEnd + offset
      groups.push([{ start, end: start + token.length, className: /^["']/.test(token) ? 'string' : 'attr' }])
    }
    return scanRawText(name.toLowerCase(), attributes, index + whole.length)
  }

  function scanRawText(name: string, attributes: string, start: number): number {
    if ((name !== 'script' && name !== 'style') || unclosed.has(name)) return start
    // With `g` the closing tag may lie anywhere after `start`, and `i` accepts `</SCRIPT>`.
    const end = matchAt(new RegExp(`</${name}`, 'gi'), text, start)?.index
    if (end === undefined) {
      unclosed.add(name)
      return start
    }
    const scriptLanguage = /\blang=["']?ts/.test(attributes) ? 'ts' : 'js'
    groups.push(embed(nested, name === 'style' ? 'css' : scriptLanguage, text, start, end))
    // Stops before the closing tag, which the main loop then reads like another tag.
    return end
  }

  let index = 0
  while (index < text.length) {
    const expression = findExpression?.(text, index)
    if (expression) {
      groups.push(embed(nested, 'js', text, expression.start, expression.end))
      // Goes on at the closer, not after it. The opener has at least one character, so the index
      // grows even for an empty expression and the loop ends.
      index = expression.end
    } else if (text.startsWith('<!--', index)) {
      const end = offsetAfter(text, '-->', index + 4)
      groups.push([{ start: index, end, className: 'comment' }])
      index = end
    } else {
      index = text[index] === '<' ? scanTag(index) : index + 1
    }
  }
  return groups.flat()
}

function defineMarkupLanguage(name: string, aliases: string[], findExpression?: FindExpression): Language {
  return { name, aliases, tokenize: (text, nested) => tokenizeMarkup(text, nested, findExpression) }
}

export const markupLanguages = [
  defineMarkupLanguage('html', ['htm']),
  defineMarkupLanguage('xml', ['svg', 'plist']),
  defineMarkupLanguage('ejs', [], between('<%', '%>')),
  defineMarkupLanguage('vue', [], between('{{', '}}')),
  defineMarkupLanguage('svelte', [], findSvelteExpression),
]
