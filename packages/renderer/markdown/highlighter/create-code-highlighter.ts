/*
 * Builds a highlighter from a list of languages. A language gives ranges, `normalizeRanges` puts
 * them in order without overlaps, `toTokens` fills the gaps so that the tokens spell the whole
 * text, and the layout functions turn them into HTML. A language may hand a part of its text to
 * another one, which runs the same path one level deeper. `createMarkdownHighlighter` sits on top
 * and adds line highlights from annotations and options.
 */
import { escapeHtml } from '../escape-html'
import { type Decoration, type LayoutOptions, layoutHighlightLines, serializeNodes, type Token } from './layout-lines'
import type { Language, TokenRange } from './tokenize-by-rules'

/**
 * Bounds the recursion where languages embed each other, such as markdown in a markdown fence.
 * Text below that depth stays plain.
 */
const MAX_NESTING = 24
/** Longer code is shown without colours: it is not read token by token, and it would hold up the page. */
const MAX_CODE_LENGTH = 200_000

export type CodeHighlighter = ReturnType<typeof createCodeHighlighter>

export function createCodeHighlighter(languages: readonly Language[], fallbackLanguage = 'plaintext') {
  // When a name or alias occurs twice, the later language wins. `find` lowers the case of what it
  // is asked for but not of these keys, so they must be given in lower case.
  const registry = new Map(
    languages.flatMap((language) =>
      [language.name, ...(language.aliases ?? [])].map((name) => [name, language] as const),
    ),
  )
  const find = (name: string | null | undefined) => registry.get(name?.trim().toLowerCase() ?? '')
  // An alias becomes the main name, so `yml` gives `yaml`. An unknown or missing name gives the
  // fallback, which need not be registered: it then yields no ranges.
  const normalizeLanguage = (name?: string | null) => find(name)?.name ?? fallbackLanguage

  // Offsets count from the start of the text passed in, also for embedded text. An empty result is
  // no error: `toTokens` makes one plain token of it.
  function findRanges(code: string, name: string, depth = 0): TokenRange[] {
    const language = find(name)
    if (language === undefined || depth > MAX_NESTING || code.length > MAX_CODE_LENGTH) return []
    const ranges = language.tokenize(code, {
      hasLanguage: (embedded) => find(embedded) !== undefined,
      tokenize: (text, embedded) => findRanges(text, embedded, depth + 1),
    })
    return normalizeRanges(ranges, code.length)
  }

  function tokenize(code: string, language?: string | null) {
    const lang = normalizeLanguage(language)
    return { lang, tokens: toTokens(code, findRanges(code, lang)) }
  }

  function highlight(code: string, language?: string | null, options: LayoutOptions = {}) {
    const { lang, tokens } = tokenize(code, language)
    const name = escapeHtml(lang)
    const classes = `th-code th-code--${name}${options.lineNumbers ? ' th-code--line-numbers' : ''}`
    const content = serializeNodes(layoutHighlightLines(tokens, options))
    return { lang, tokens, html: `<pre class="${classes}" data-language="${name}"><code>${content}</code></pre>` }
  }

  return {
    normalizeLanguage,
    tokenize,
    highlight,
    highlightToHtml: (code: string, language?: string | null, options?: LayoutOptions) =>
      highlight(code, language, options).html,
    listLanguages: () => languages.map(({ name }) => name),
    renderCodeBlockData({
      code,
      lang,
      title,
      ...options
    }: LayoutOptions & { code: string; lang?: string; title?: string }) {
      // The copied text and the HTML come from the same trimmed code, so they agree on where the
      // code ends.
      const copyText = code.trimEnd()
      const { html, ...result } = highlight(copyText, lang, options)
      return { copyText, htmlMarkup: html, title, ...result }
    },
  }
}

/** Orders the ranges, clips them to the text and cuts off what an earlier range covers. */
function normalizeRanges(ranges: readonly TokenRange[], length: number): TokenRange[] {
  const result: TokenRange[] = []
  let offset = 0
  // The sort is stable, so of two ranges with the same start the one listed first wins. With 0–5
  // and 3–8 the second is cut to 5–8, while 2–4 would be dropped by the check below.
  for (const range of ranges.toSorted((a, b) => a.start - b.start)) {
    const start = Math.max(range.start, offset)
    const end = Math.min(range.end, length)
    if (end <= start) continue
    result.push({ start, end, className: range.className })
    offset = end
  }
  return result
}

/**
 * Relies on ordered ranges without overlap, as `normalizeRanges` returns them. The range 0–2 of
 * `if a` gives the token `if` and a plain ` a`.
 */
function toTokens(code: string, ranges: readonly TokenRange[]): Token[] {
  const tokens: Token[] = []
  let offset = 0
  for (const { start, end, className } of ranges) {
    if (start > offset) tokens.push({ value: code.slice(offset, start) })
    tokens.push({ value: code.slice(start, end), className })
    offset = end
  }
  // Empty code still gives one token with an empty value, so the list has at least one entry.
  if (offset < code.length || tokens.length === 0) tokens.push({ value: code.slice(offset) })
  return tokens
}

export type MarkdownHighlighter = (
  code: string,
  language?: string,
  options?: { lineNumbers?: boolean; highlightLines?: readonly number[] },
) => string

const HIGHLIGHTED_LINE = 'th-line--highlighted'
/**
 * One space before the marker goes with it, so `a() // [!code highlight]` leaves `a()`. Without
 * the `m` flag `$` means the end of the text, so lines must be tested one by one. Without `g`,
 * `test` keeps no position from one line to the next.
 */
const HIGHLIGHT_ANNOTATION = / ?(?:\/\/|#|--) \[!code highlight\]$/

/** Takes the comment "[!code highlight]" off the end of a line and highlights that line. */
function extractAnnotations(source: string): { code: string; decorations: Decoration[] } {
  const decorations: Decoration[] = []
  if (!source.includes('[!code ')) return { code: source, decorations }
  // A line that holds nothing but the marker stays as an empty line, so the numbers still match
  // those in `highlightLines`.
  const lines = source.split('\n').map((line, index) => {
    if (HIGHLIGHT_ANNOTATION.test(line)) decorations.push({ lines: [index + 1], className: HIGHLIGHTED_LINE })
    return line.replace(HIGHLIGHT_ANNOTATION, '')
  })
  return { code: lines.join('\n'), decorations }
}

/** The returned function gives the inner HTML of a code element. */
export function createMarkdownHighlighter(highlighter: CodeHighlighter): MarkdownHighlighter {
  return (source, language = 'plaintext', { lineNumbers, highlightLines = [] } = {}) => {
    const { code, decorations } = extractAnnotations(source)
    // These lines are added to the annotated ones and do not replace them.
    if (highlightLines.length > 0) decorations.push({ lines: highlightLines, className: HIGHLIGHTED_LINE })
    return serializeNodes(
      layoutHighlightLines(highlighter.tokenize(code, language).tokens, { lineNumbers, decorations }),
    )
  }
}
