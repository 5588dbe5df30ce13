/*
 * Turns the markdown source of one block into a flat list of nodes with marks. One pass over the
 * tokens cuts the source into pieces and notes delimiters and open brackets on the side, while
 * text between tokens stays pending until the next piece is added. A closing bracket that
 * completes a link pairs the delimiters of its label at once, and the end of the source pairs the
 * rest. Pairing only notes on the pieces where marks begin and end; applyMarks then gives the
 * nodes their marks, and bare addresses become links last.
 */
import { type LinkTarget, normalizeLabel, runLength } from '#renderer/markdown/syntax/block-lines'
import { sanitizeImageUrl, sanitizeUrl } from '#renderer/markdown/syntax/sanitize-url'
import { createScanBudget, scanCodeSpanEnd, scanLinkTarget } from '#renderer/markdown/syntax/scan-link-target'
import { scanInlineMath } from '#renderer/markdown/syntax/scan-math'
import { decodeText } from './character-references'
import { classifyDelimiterRun } from './flanking'
import { linkBareUrls } from './link-bare-urls'
import { appendInline, MARK_ORDER, type MemoMark, type MemoNode, withMarks } from './memo-document'
import { type Delimiter, type InlinePiece, pairDelimiters } from './pair-delimiters'

/**
 * An escape takes the next character with it, so an escaped asterisk is never read as a delimiter.
 */
const TOKEN = /\\[\s\S]|(?: {2})?\n|!?\[|[\]`$<*_~+]/g
/**
 * Sticky, so it matches right at the lastIndex that readTag sets and nowhere further on. Its
 * alternatives are a tag without attributes, an address with a scheme and an email address.
 */
const TAG = /<(\/?)([a-z]+) ?\/?>|<([a-z][a-z\d+.-]+:[^\s<>]*)>|<([a-z][\w.+-]*@[a-z\d.-]+)>/iy
const MARK_BY_TAG = new Map(
  Object.entries({ strong: 'bold', b: 'bold', em: 'italic', i: 'italic', s: 'strike', del: 'strike', u: 'underline' }),
)
const MARK_BY_PAIR: Readonly<Record<string, string>> = { '~': 'strike', '+': 'underline' }
const MAX_LABEL_LENGTH = 200

export type LinkReferences = ReadonlyMap<string, LinkTarget>

/**
 * An opening bracket that waits for its closer. pieceIndex is the piece of the bracket itself, and
 * delimiterCount tells how many delimiters came before the label.
 */
interface Bracket {
  readonly isImage: boolean
  readonly labelStart: number
  readonly pieceIndex: number
  readonly delimiterCount: number
}

/** Reads the text of one block. */
export function readInline(source: string, references?: LinkReferences): MemoNode[] {
  const pieces: InlinePiece[] = []
  const delimiters: Delimiter[] = []
  const brackets: Bracket[] = []
  const budget = createScanBudget(source.length)
  // The source before this offset is already in pieces. From here up to the next node it is
  // pending text.
  let textStart = 0
  // The piece index of the last link's opening bracket. A "[" before it has that link in its
  // label, so in "[a [b](/c) d](/e)" the outer brackets stay text.
  let lastLinkIndex = -1

  /** Adds the text that is pending and then the node that stands for `source[start, end)`. */
  function add(node: MemoNode, start: number, end: number): InlinePiece {
    const piece = { node, opens: [], closes: [] }
    // The pending text goes in even when it is empty, so the new piece is the last one and
    // applyMarks can skip the blank.
    pieces.push({ node: text(decodeText(source.slice(textStart, start))), opens: [], closes: [] }, piece)
    textStart = end
    return piece
  }

  // Each of these returns the offset at which to go on.

  function readAtom(node: MemoNode, start: number, end: number): number {
    add(node, start, end)
    return end
  }

  function scanCode(start: number): { code: string; end: number } | null {
    const length = runLength(source, start)
    const closer = scanCodeSpanEnd(source, start + length, length, budget)
    if (closer < 0) return null
    const code = source.slice(start + length, closer).replaceAll('\n', ' ')
    // One space on each side is padding that lets a span begin or end with a backtick. A span of
    // spaces alone keeps them.
    const isPadded = code.startsWith(' ') && code.endsWith(' ') && /[^ ]/.test(code)
    return { code: isPadded ? code.slice(1, -1) : code, end: closer + length }
  }

  function readCode(start: number): number {
    const span = scanCode(start)
    // An unclosed run is skipped as a whole. Going on at its second backtick would let "``a`" be
    // read as the code "a".
    if (span === null) return start + runLength(source, start)
    return readAtom({ ...text(span.code), marks: [{ type: 'code' }] }, start, span.end)
  }

  function readMath(start: number): number {
    // The form "$`-10`$" holds its formula in a code span. Without a dollar right behind the span,
    // the plain form is tried.
    const span = source[start + 1] === '`' ? scanCode(start + 1) : null
    const formula =
      span && source[span.end] === '$' ? { latex: span.code, end: span.end + 1 } : scanInlineMath(source, start)
    return formula === null
      ? start + 1
      : readAtom({ type: 'inlineMath', attrs: { latex: formula.latex } }, start, formula.end)
  }

  function readDelimiterRun(start: number): number {
    const kind = source.charAt(start)
    const length = runLength(source, start)
    const end = start + length
    const mark = MARK_BY_PAIR[kind]
    // Returning without add leaves the run in the pending text, so a single "~" or "+" is an
    // ordinary character.
    if (mark !== undefined && length !== 2) return end
    // The run gets a piece of its own, whose text pairing shortens. What is left over shows as
    // text.
    const piece = add(text(source.slice(start, end)), start, end)
    const sides = classifyDelimiterRun(source, start, end)
    // "C++和C++" names a language twice.
    if (kind === '+' && /\w/.test(source.charAt(start - 1))) sides.canOpen = false
    delimiters.push({ piece, kind, mark, length, ...sides })
    return end
  }

  /** Tags other than line breaks and pairs that stand for a mark are text. */
  function readTag(start: number): number {
    TAG.lastIndex = start
    const [tag = '', slash, name = '', href, email] = TAG.exec(source) ?? []
    const end = start + tag.length
    // An address that sanitizeUrl refuses falls through to the tag checks, where the name is empty
    // and the "<" becomes text.
    if (href !== undefined && sanitizeUrl(href) !== null)
      return readAtom({ ...text(href), marks: [link({ href })] }, start, end)
    if (email !== undefined) return readAtom({ ...text(email), marks: [link({ href: `mailto:${email}` })] }, start, end)
    if (name.toLowerCase() === 'br') return readAtom({ type: 'hardBreak' }, start, end)
    const mark = MARK_BY_TAG.get(name.toLowerCase())
    if (mark === undefined) return start + 1
    // The kind is the name of the mark, so a b tag can be closed by a strong tag, but not by
    // asterisks.
    delimiters.push({
      piece: add(text(tag), start, end),
      kind: mark,
      mark,
      length: 1,
      canOpen: !slash,
      canClose: !!slash,
    })
    return end
  }

  function readOpeningBracket(token: string, start: number): number {
    const labelStart = start + token.length
    // The bracket is text until a target is found for it; readClosingBracket then blanks this
    // piece.
    add(text(token), start, labelStart)
    brackets.push({
      isImage: token !== '[',
      labelStart,
      pieceIndex: pieces.length - 1,
      delimiterCount: delimiters.length,
    })
    return labelStart
  }

  function scanTarget({ labelStart }: Bracket, closer: number): (LinkTarget & { end: number }) | null {
    const target = scanLinkTarget(source, closer + 1, budget)
    // The cap keeps nested brackets from each normalising a long stretch of source.
    if (target !== null || !references?.size || closer - labelStart > MAX_LABEL_LENGTH) return target
    const [suffix = '', key] = /^\[([^[\]]*)\]/.exec(source.slice(closer + 1, closer + MAX_LABEL_LENGTH)) ?? []
    // "[c][d]" is looked up by "d", while "[c][]" and "[c]" have no key and are looked up by their
    // label.
    const reference = references.get(normalizeLabel(key || source.slice(labelStart, closer)))
    return reference === undefined ? null : { ...reference, end: closer + 1 + suffix.length }
  }

  function readClosingBracket(start: number): number {
    // The bracket is used up even if no target follows, so the next "]" belongs to the bracket
    // further out.
    const bracket = brackets.pop()
    const opener = bracket && pieces[bracket.pieceIndex]
    // A link cannot hold another link.
    const target =
      bracket && (bracket.isImage || bracket.pieceIndex > lastLinkIndex) ? scanTarget(bracket, start) : null
    if (!bracket || !opener || target === null) return start + 1
    const destination = decodeText(target.href)
    const href = bracket.isImage ? sanitizeImageUrl(destination) : sanitizeUrl(destination)
    const title = target.title && decodeText(target.title)

    // This also adds the pending end of the label, which the alt text below needs.
    const closer = add(text(''), start, target.end)
    opener.node.text = ''
    // Only the label's delimiters are paired, and they leave the list, so no mark crosses the edge
    // of a link: in "*[a*](/b)" both asterisks stay text.
    pairDelimiters(delimiters.splice(bracket.delimiterCount))
    // With a refused address the brackets and the target vanish, but the label stays.
    if (!href) return target.end
    if (bracket.isImage) {
      // Takes the label's pieces out and joins their text. A formula or a line break in it adds
      // nothing.
      const alt = pieces
        .splice(bracket.pieceIndex + 1)
        .map(({ node }) => node.text ?? '')
        .join('')
      opener.node = { type: 'inlineImage', attrs: { src: href, alt: alt || null, title: title || null } }
      return target.end
    }
    const mark = link({ href, title })
    // A link without a label shows its address.
    if (start === bracket.labelStart) opener.node = { ...text(href), marks: [mark] }
    // An opened mark applies only after its piece, which is why the address put into the opener
    // carries the mark itself.
    opener.opens.push(mark)
    closer.closes.push(mark)
    lastLinkIndex = bracket.pieceIndex
    return target.end
  }

  function readToken(token: string, start: number): number {
    // Comes before the escapes, because a backslash in front of a line break makes a hard break
    // too.
    if (token.endsWith('\n')) return readAtom({ type: 'hardBreak' }, start, start + token.length)
    // A link, whose label may be open here, excludes the mark.
    if (token === '\\:' && source.startsWith('//', start + 2) && brackets.length === 0)
      return readAtom({ ...text(':'), marks: [{ type: 'unlinked' }] }, start, start + 2)
    // Comes before the bracket check, because an escaped bracket also ends in "[". The escape
    // stays pending and reaches decodeText through add.
    if (token[0] === '\\') return start + 2
    if (token.endsWith('[')) return readOpeningBracket(token, start)
    if (token === ']') return readClosingBracket(start)
    if (token === '`') return readCode(start)
    if (token === '$') return readMath(start)
    return token === '<' ? readTag(start) : readDelimiterRun(start)
  }

  TOKEN.lastIndex = 0
  for (let match = TOKEN.exec(source); match !== null; match = TOKEN.exec(source)) {
    // A reader can jump over a whole code span or link. It must return an offset past the start of
    // its token, or the loop would not end.
    TOKEN.lastIndex = readToken(match[0], match.index)
  }
  add(text(''), source.length, source.length)
  pairDelimiters(delimiters)
  return linkBareUrls(applyMarks(pieces))
}

const text = (value: string): MemoNode => ({ type: 'text', text: value })
const link = ({ href, title }: LinkTarget): MemoMark => ({ type: 'link', attrs: { href, title: title || null } })

/**
 * Keeps a stack of open marks for each type. Closes count before a piece and opens after it, so
 * what remains of a delimiter lies outside its mark: in "***a**" the leftover asterisk is not
 * bold.
 */
function applyMarks(pieces: readonly InlinePiece[]): MemoNode[] {
  const nodes: MemoNode[] = []
  const open = new Map<string, MemoMark[]>(MARK_ORDER.map((type) => [type, []]))
  // Takes the innermost open mark of each type, so "****a****", which opens bold twice, gives one
  // bold mark. A node's own mark replaces an open one of its type.
  const marksWith = (own?: MemoMark) =>
    MARK_ORDER.flatMap((type) => (own?.type === type ? own : (open.get(type)?.at(-1) ?? [])))
  let marks: MemoMark[] = []
  for (const { node, opens, closes } of pieces) {
    for (const { type } of closes) open.get(type)?.pop()
    if (closes.length > 0) marks = marksWith()
    if (node.text !== '') appendInline(nodes, withMarks(node, node.marks ? marksWith(node.marks[0]) : marks))
    for (const mark of opens) open.get(mark.type)?.push(mark)
    if (opens.length > 0) marks = marksWith()
  }
  return nodes
}
