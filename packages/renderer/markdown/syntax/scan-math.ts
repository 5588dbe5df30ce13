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

// Between two prices, as in "5$-10$" or "5$/Monat oder 50$/Jahr".
const BETWEEN_AMOUNTS = /^[^\\^_=+*]*\d$/
// As in "R$5 a R$ 10" or "US$1 = R$ 6".
const BETWEEN_CURRENCIES = /^\d[^\\^_]*[^\p{L}\d][a-z]{1,3}$/iu
// As in "$5-$10", "$100 ($80 net)" or "$100 or US$65". No formula ends like this.
const BEFORE_PRICE = /^\d[^\\^_]*(?:[-–~/+(["“„«]|\([A-Z]{1,3}|\p{Ll}{2} [A-Z]{2,3})$/u
// As in "$900、NT$ 1,280". Words of such scripts stand in a formula only within commands.
const PRICE_IN_WIDE_TEXT = /^\d[^\\^_]*[\p{Lo}\u3000-\u303f\uff01-\uff5e]/u

/** Whether what stands between two dollar signs belongs to prices. `before` is the character before the first of them. */
export function isBetweenPrices(before: string, latex: string): boolean {
  if (/\d/.test(before) && BETWEEN_AMOUNTS.test(latex)) return true
  if (/[a-z]/i.test(before) && BETWEEN_CURRENCIES.test(latex)) return true
  return BEFORE_PRICE.test(latex) || PRICE_IN_WIDE_TEXT.test(latex)
}

// As in "$HOME/bin:$PATH", "$(hostname)-$(date)" or "'$a' '$b'". A formula such as "$H^+$" or "$f'$" may end so.
const BEFORE_VARIABLE = /[^\\^_][-/:=,;.@"&<>+*%~#[({\\_^]$|[^\p{L}\d)}']'$/u
// As in "${a}${b}", "$(date)$(hostname)" or "$DIR/app$VERSION", but not in "$ij$th", "$CH_3$COOH" or "$(x, y)$(left)".
const VARIABLES =
  /^(?:(?:\{\w+\}|\([a-z]{3}[^(),]*\))\$[A-Za-z_({]|(?:[A-Z]{2}|[a-z]{3})(?:[^\\^_]|_(?!\d))*\$[A-Za-z_{])$/

/** Whether a shell's variables or the like stand before and behind the second dollar sign. `after` follows it. */
export function isBetweenVariables(latex: string, after: string): boolean {
  return (/[\w({]/.test(after) && BEFORE_VARIABLE.test(latex)) || VARIABLES.test(`${latex}$${after}`)
}

/** A formula between single dollar signs. `end` is the offset after it. */
export function scanInlineMath(text: string, index: number): { latex: string; end: number } | null {
  INLINE_FORMULA.lastIndex = index
  const latex = INLINE_FORMULA.exec(text)?.[1]
  const end = INLINE_FORMULA.lastIndex
  if (latex === undefined || isBetweenPrices(text.charAt(index - 1), latex)) return null
  return isBetweenVariables(latex, text.charAt(end)) ? null : { latex, end }
}
