import { isFormula } from '#renderer/markdown/syntax/scan-math'
import { CHARACTER_REFERENCE } from './character-references'
import type { MemoNode } from './memo-document'

// Text is escaped only where it could be misread: search, tags and other clients see the markdown as it is stored.

const toReference = (character: string) => `&#${character.charCodeAt(0)};`
const REFERENCE_START = new RegExp(`(?=${CHARACTER_REFERENCE.source})&`, 'gi')

function escapeReferences(text: string): string {
  return text.replace(REFERENCE_START, '&amp;').replace(/[\r\n]/g, toReference)
}

/** `alsoEscape` lists further characters that need a backslash in this place. */
export function escapeText(text: string, alsoEscape = ''): string {
  // The label of a footnote stays as it is: it is text here, but other clients show the note.
  const special =
    /[\\`*~$]|(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])|<(?=[a-z/?]|!--)|\](?=\()|\](?=:)(?<!^\[\^[\w-]+\])|([[\]+])/giu
  return escapeReferences(
    text.replace(special, (match, optional?: string) =>
      optional && !alsoEscape.includes(optional) ? match : `\\${match}`,
    ),
  )
}

/** Keeps a line of a paragraph from being read as the start of another block. */
export function escapeLineStart(line: string): string {
  if (/^(?:#{1,6}(?:[ \t]|$)|>|[-+](?:[ \t]|$)|[-=|:][-=|: \t]*$|\[[ xX]\](?: |$))/.test(line)) return `\\${line}`
  return encodeLeadingSpaces(line).replace(/^(\d{1,9})([.)](?:[ \t]|$))/, '$1\\$2')
}

export function encodeLeadingSpaces(text: string): string {
  return text.replace(/^[ \t]+/, (spaces) => spaces.replace(/./g, toReference))
}

/** For cells, whose text is trimmed when it is read. */
export function encodeTrailingSpace(text: string): string {
  return text.replace(/[ \t]$/, toReference)
}

/** Whether the text that follows a formula at once shows that it was none, as in "$A$1" and "$(date)$(hostname)". */
export function showsNoFormula(latex: string, text: string): boolean {
  return /^\d/.test(text) || (isFormula(latex) && !isFormula(latex, '', text.charAt(0)))
}

export function encodeAfterFormula(text: string, latex: string): string {
  return showsNoFormula(latex, text) ? toReference(text) + text.slice(1) : text
}

/** The part in parentheses of a link or an image. */
export function writeLinkTarget(href: string, title?: string | null): string {
  const address = escapeReferences(href.replace(/[\\<>`$]/g, '\\$&'))
  const destination = /[\s()]/.test(address) ? `<${address}>` : address
  return title ? `(${destination} "${escapeReferences(title.replace(/[\\"`$]/g, '\\$&'))}")` : `(${destination})`
}

export function writeImage({ attrs = {} }: MemoNode): string {
  return `![${escapeText(attrs.alt ?? '', '[]+')}]${writeLinkTarget(attrs.src, attrs.title)}`
}

/** A run of backticks that is longer than any in the code. */
export function fenceFor(code: string, minLength: number): string {
  const longest = (code.match(/`+/g) ?? []).reduce((length, run) => Math.max(length, run.length), 0)
  return '`'.repeat(Math.max(minLength, longest + 1))
}

export function writeCodeSpan(source: string): string {
  const code = source.replace(/[\r\n]/g, ' ')
  const fence = fenceFor(code, 1)
  const needsPadding = /^`|`$/.test(code) || (code.startsWith(' ') && code.endsWith(' ') && /[^ ]/.test(code))
  return needsPadding ? `${fence} ${code} ${fence}` : `${fence}${code}${fence}`
}
