import {
  type Language,
  matchAt,
  offsetAfter,
  type Rule,
  type TokenRange,
  tokenizeByRules,
  wordRule,
} from '../tokenize-by-rules'

// One pass, so that an apostrophe in a heredoc opens no string and "<<" in a string opens no heredoc.
const LITERAL =
  /\\.|"(?:[^"\\]|\\[\s\S])*"?|'[^']*'?|\$\{[^}\n]*\}?|(?<![^\s;|&()])#.*|(?<!<)<<-?[ \t]*(["']?)([A-Za-z_]\w*)\1|\n/g
const CLASS_BY_FIRST_CHARACTER: Readonly<Record<string, string>> = {
  '"': 'string',
  "'": 'string',
  $: 'variable',
  '#': 'comment',
}

function collectLiterals(text: string): TokenRange[] {
  const ranges: TokenRange[] = []
  const heredocWords: string[] = []
  let offset = 0
  for (let match = matchAt(LITERAL, text, 0); match !== null; match = matchAt(LITERAL, text, offset)) {
    offset = match.index + match[0].length
    const className = CLASS_BY_FIRST_CHARACTER[match[0].charAt(0)]
    if (className !== undefined) ranges.push({ start: match.index, end: offset, className })
    else if (match[2] !== undefined) heredocWords.push(match[2])
    else if (match[0] === '\n') {
      for (const word of heredocWords.splice(0)) offset = collectHeredoc(text, offset, word, ranges)
    }
  }
  return ranges
}

/** Returns the offset after the terminator line. */
function collectHeredoc(text: string, start: number, word: string, ranges: TokenRange[]): number {
  const terminator = matchAt(new RegExp(`^\\t*${word}$`, 'gm'), text, start)
  const end = terminator?.index ?? text.length
  ranges.push({ start, end, className: 'string' })
  if (terminator !== null) ranges.push({ start: end, end: end + terminator[0].length, className: 'meta' })
  return offsetAfter(text, '\n', end)
}

const RULES: Rule[] = [
  { collect: collectLiterals },
  { className: 'variable', regex: /\$\w+|\b[A-Z_][A-Z\d_]*(?==)/g },
  wordRule('keyword', 'case do done elif else esac export fi for function if in select then time until while'),
  { className: 'command', regex: /(?:^|[\n;|&])[ \t]*([A-Za-z_./][\w./-]*)/dg, group: 1 },
]

export const shell: Language = {
  name: 'shell',
  aliases: ['bash', 'sh', 'zsh', 'console'],
  tokenize: (text) => tokenizeByRules(text, RULES),
}
