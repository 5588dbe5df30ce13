const DISPLAY_MARKER = /^[ \t]{0,3}\$\$[ \t]*$/
const ONE_LINE_FORMULA = /^[ \t]{0,3}\$\$([^$`]+)\$\$[ \t]*$/

/** A formula between `$$` markers, on one line or on lines of their own. `end` is the index of the line after it. */
export function scanDisplayMath(lines: readonly string[], index: number): { latex: string; end: number } | null {
  const line = lines[index] ?? ''
  const latex = ONE_LINE_FORMULA.exec(line)?.[1]?.trim()
  if (latex) return { latex, end: index + 1 }
  if (!DISPLAY_MARKER.test(line)) return null
  for (let end = index + 1; end < lines.length; end += 1) {
    if (DISPLAY_MARKER.test(lines[end] ?? '')) return { latex: lines.slice(index + 1, end).join('\n'), end: end + 1 }
  }
  return null
}

// No space just inside the dollar signs and no digit after them, so "$5 and $10" stays text.
const INLINE_FORMULA = /\$(?!\s)((?:[^$\\\n`]|\\[^\n]){1,2000})(?<!\s)\$(?!\d)/y

// "n", "ij", "f'", "x^2", "CO_2", "x_{ij}", "\alpha" and "50\%" are neither prices nor variables.
const SURE = /^(?:[a-z]{1,2}|[A-Z])'*$|\^|_\{|_\d+\b|\b[A-Za-z]_[A-Za-z]\b|\\[A-Za-z%{},;]/
// So ends what goes on behind the dollar sign, as in "$5-$10", "$100 (US$65)", "$HOME/bin:$PATH" or "'$a' '$b'".
const UNFINISHED = /[^\\^_][-–~/+*=<>%("“„«&:;@#\\^_]$|\s'$|\([^()\]]*$/
// Words between others, as in "between $5 and 10$", "$/kg, now 5$" or "$900、NT$ 1,280", but not in "$5 kg$" or "$2ab + cd$".
const PROSE =
  /[\p{Lo}\u3000-\u303f\uff01-\uff5e]|(?:^\d.*[\p{L}\d).,;:%]\s\p{L}+|[\p{L}\d).,;:%]\s\p{L}{2,})[).,;:]*\s[\p{L}\d(~]/u
const FUNCTIONS = /\b(?:sin|cos|tan|log|ln|exp|max|min|mod)\b/g

/**
 * Whether what stands between two dollar signs is a formula. Text that stays as it was typed does less harm than a price or
 * a command without its signs. `before` and `after` are the characters around the dollar signs.
 */
export function isFormula(latex: string, before = '', after = ''): boolean {
  if (UNFINISHED.test(latex)) return false
  if (SURE.test(latex)) return true
  const rest = latex.replace(FUNCTIONS, '')
  // "SU$(2)$" is one, "5$-10$" and "US$1 = R$ 6" are not.
  if (PROSE.test(rest) || /[a-z\d][^(]/i.test(before + latex.charAt(0))) return false
  // "the $(k+1)$th" and "$x,$ then" are, "$(date)$(hostname)" and "$a,$b" are not.
  return !(/[a-z]{2}|[,.[]$/i.test(rest) ? /[\w({]/ : /[\d{]/).test(after)
}

/** A formula between single dollar signs. `end` is the offset after it. */
export function scanInlineMath(text: string, index: number): { latex: string; end: number } | null {
  INLINE_FORMULA.lastIndex = index
  const latex = INLINE_FORMULA.exec(text)?.[1]
  const end = INLINE_FORMULA.lastIndex
  const isFound = latex !== undefined && isFormula(latex, text.charAt(index - 1), text.charAt(end))
  return isFound ? { latex, end } : null
}
