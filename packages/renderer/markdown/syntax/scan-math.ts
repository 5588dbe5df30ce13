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
const BETWEEN_PRICES = /^[^\\^_=+*]*\d$/

/** A formula between single dollar signs. `end` is the offset after it. */
export function scanInlineMath(text: string, index: number): { latex: string; end: number } | null {
  INLINE_FORMULA.lastIndex = index
  const latex = INLINE_FORMULA.exec(text)?.[1]
  const isText = latex === undefined || (/\d/.test(text.charAt(index - 1)) && BETWEEN_PRICES.test(latex))
  return isText ? null : { latex, end: INLINE_FORMULA.lastIndex }
}
