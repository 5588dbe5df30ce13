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

/** A formula between single dollar signs. `end` is the offset after it. */
export function scanInlineMath(text: string, index: number): { latex: string; end: number } | null {
  INLINE_FORMULA.lastIndex = index
  const latex = INLINE_FORMULA.exec(text)?.[1]
  return latex === undefined ? null : { latex, end: INLINE_FORMULA.lastIndex }
}
