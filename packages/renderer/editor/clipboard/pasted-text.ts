import { Fragment, type ResolvedPos } from '@tiptap/pm/model'
import { linkBareUrls } from '../memo-markdown/link-bare-urls'
import type { MemoNode } from '../memo-markdown/memo-document'
import { toPlainText } from '../memo-markdown/plain-text'
import { readMemo } from '../memo-markdown/read-memo'

/** Every line and every space of the text, in paragraphs that empty lines separate. */
export function toLiteralBlocks(text: string, $context: ResolvedPos): Fragment {
  const { schema } = $context.doc.type
  const marks = $context.marks().map((mark) => mark.toJSON())
  const toLine = (line: string): MemoNode[] => (line === '' ? [] : linkBareUrls([{ type: 'text', text: line, marks }]))
  const paragraphs = text
    .replace(/\r\n?/g, '\n')
    // Copied lines end with a break.
    .replace(/\n$/, '')
    .split('\n\n')
    .map((paragraph) => {
      const content = paragraph.split('\n').flatMap((line) => [{ type: 'hardBreak' }, ...toLine(line)])
      return schema.nodeFromJSON({ type: 'paragraph', content: content.slice(1) })
    })
  return Fragment.from(paragraphs)
}

const unionOf = (flags: string, ...patterns: RegExp[]) =>
  new RegExp(patterns.map(({ source }) => source).join('|'), flags)

// Chinese and Japanese have no spaces, so there emphasis may begin and end within a word.
const WORD = '(?![\\p{sc=Han}\\p{sc=Hira}\\p{sc=Kana}])[\\p{L}\\p{N}]'
const OPENING_STARS = `(?<!${WORD}|[*/\\\\])\\*{1,3}(?=[^\\s*/])`
const CLOSING_STARS = `(?<=[^\\s*/])\\*{1,3}(?!${WORD}|[*/])`
const FENCE = /^ *```[^`\n]*\n([\s\S]*?)\n? *```[ \t]*$/
const TABLE_RULE = /^\|(?:[ \t]*:?-+:?[ \t]*\|)+[ \t]*$/

/** A heading over a list. With a single "#" right above the list, or keys in it, it may be data with a comment. */
const LISTED_HEADING = /(?<![^\n]\n)^#(?:#+ .+| .+\n)\n+(?:[-*+]|1\.) (?![\w-]+:)\S/

/** What only markdown has. A "#" may begin a comment, a "-" a line of a diff, a "3." a date. */
const CERTAIN = unionOf(
  'mu',
  FENCE,
  TABLE_RULE,
  /^\$\$\n[^$]+\n\$\$$/,
  /^[ \t]*[-*+] \[[ xX]\] \S/,
  /!\[[^\]\n]*\]\([^()\s]+\)|\[[^\]\n]+\]\(https?:[^()\s]+\)/,
  LISTED_HEADING,
  new RegExp(`${OPENING_STARS}(?<=\\*\\*)[\\p{L}\\p{N}][^*\\n]*${CLOSING_STARS}(?<=\\*\\*)`, 'u'),
)

const CODE = unionOf('gm', FENCE, /`([^`\n]+)`/)
/** An indented line that belongs to no list. */
const INDENTED = /^(?!\s|[-*+] |\d+[.)] ).+\n\s*?[ \t]+\S/m

/** The syntax that a document may lose. */
const SYNTAX: readonly (readonly [RegExp, string])[] = [
  [unionOf('gm', TABLE_RULE, /^[ \t]*(?:#{1,6}[ \t]|>[ \t]?)/), ''],
  [/^([ \t]*)[*+](?=[ \t])/gm, '-'],
  // A picture can be a link, as the badges of a project are.
  [/!\[([^\]\n]*)\]\([^()\s]+(?: "[^"\n]*")?\)/g, '$1'],
  [/\[([^\]\n]*)\]\([^()\s]+(?: "[^"\n]*")?\)/g, '$1'],
  [/<((?:https?:|[\w.+-]+@)[^>\s]+)>/g, '$1'],
  [new RegExp(`${OPENING_STARS}|${CLOSING_STARS}`, 'gu'), ''],
  [/<br ?\/?>/g, ''],
  [/\$\$/g, '$'],
]

/** Reads a text that is markdown beyond doubt. Null when it may be anything else, or would lose more than its syntax. */
export function readCertainMarkdown(text: string, isCertain = false): MemoNode | null {
  const codes: string[] = []
  const prose = text.replace(CODE, (_, block?: string, span?: string) => {
    codes.push(block ?? span ?? '')
    return '\uE000'
  })
  if (!(isCertain || CERTAIN.test(text)) || INDENTED.test(`text\n${prose}`)) return null

  const doc = readMemo(text)
  const kept = SYNTAX.reduce((rest, [pattern, replacement]) => rest.replace(pattern, replacement), prose)
  const expected = kept.replace(/\uE000/g, () => codes.shift() ?? '')
  const lettersOf = (value: string) => value.replace(/[\s|]|~~/g, '')
  return lettersOf(toPlainText(doc.content ?? [])) === lettersOf(expected) ? doc : null
}
