export interface TokenRange {
  readonly start: number
  /** Exclusive. */
  readonly end: number
  readonly className: string
}

/** Lets a language highlight text that is embedded in another language. */
export interface NestedAccess {
  hasLanguage(name: string): boolean
  tokenize(text: string, language: string): TokenRange[]
}

export interface Language {
  readonly name: string
  readonly aliases?: readonly string[]
  tokenize(text: string, nested: NestedAccess): TokenRange[]
}

export interface RegexRule {
  /** Must have the global flag. */
  readonly regex: RegExp
  readonly className: string | ((match: RegExpExecArray) => string)
  /** The capture group that is the token; the whole match by default. */
  readonly group?: number
}

export type Rule = RegexRule | { collect(text: string): TokenRange[] }

/** The first claim on a character wins, so a keyword inside a string stays part of the string. */
export function tokenizeByRules(
  text: string,
  rules: readonly Rule[],
  claimed: readonly TokenRange[] = [],
): TokenRange[] {
  const ranges = [...claimed]
  const mask = new Uint8Array(text.length)
  for (const { start, end } of claimed) mask.fill(1, start, end)

  for (const rule of rules) {
    for (const range of 'collect' in rule ? rule.collect(text) : findRanges(text, rule)) {
      if (mask.subarray(range.start, range.end).includes(1)) continue
      mask.fill(1, range.start, range.end)
      ranges.push(range)
    }
  }
  return ranges
}

export function tokenizeByExclusiveRules(text: string, rules: readonly RegexRule[]): TokenRange[] {
  return tokenizeByRules(text, rules).sort((a, b) => a.start - b.start)
}

function* findRanges(text: string, { regex, className, group = 0 }: RegexRule): Generator<TokenRange> {
  for (const match of text.matchAll(regex)) {
    const token = match[group]
    if (!token) continue
    // With the "d" flag the position is exact, also when the token's text occurs earlier in the match.
    const start = match.indices?.[group]?.[0] ?? match.index + match[0].indexOf(token)
    yield { start, end: start + token.length, className: typeof className === 'string' ? className : className(match) }
  }
}

/** One rule for forms that can hide each other, such as strings and comments: whichever begins first wins. */
export function firstOf(forms: Readonly<Record<string, RegExp>>, flags = 'g'): RegexRule {
  const classNames = Object.keys(forms)
  const source = Object.entries(forms)
    .map(([name, form]) => `(?<${name}>${form.source})`)
    .join('|')
  return {
    regex: new RegExp(source, flags),
    className: ({ groups }) => classNames.find((name) => groups?.[name] !== undefined) ?? '',
  }
}

/** A rule for whole words, given as one text with spaces between them. */
export function wordRule(className: string, words: string, flags = 'g'): RegexRule {
  return { className, regex: new RegExp(`(?<![\\w$.])(?:${words.trim().split(/\s+/).join('|')})(?![\\w$])`, flags) }
}

/** Tokenizes `text[start, end)` as another language. The ranges are in the offsets of `text`. */
export function embed(nested: NestedAccess, language: string, text: string, start: number, end: number): TokenRange[] {
  return nested
    .tokenize(text.slice(start, end), language)
    .map((range) => ({ ...range, start: range.start + start, end: range.end + start }))
}

/** Returns the offset after the next `closer`, or the end of the text. */
export function offsetAfter(text: string, closer: string, from: number): number {
  const index = text.indexOf(closer, from)
  return index < 0 ? text.length : index + closer.length
}

export function matchAt(pattern: RegExp, text: string, index: number): RegExpExecArray | null {
  pattern.lastIndex = index
  return pattern.exec(text)
}

export const QUOTED_STRING = /"(?:[^"\\\n]|\\.)*"?|'(?:[^'\\\n]|\\.)*'?/
export const SLASH_COMMENT = /\/\/.*|\/\*[\s\S]*?(?:\*\/|$)/
export const NUMBER_RULE: RegexRule = {
  className: 'number',
  regex:
    /(?<![\w$])(?:0[xX][\da-fA-F_]+|0[bB][01_]+|0[oO][0-7_]+|(?:\d[\d_]*(?:\.\d[\d_]*)?|\.\d[\d_]*)(?:[eE][+-]?\d+)?)[jJnfFLuU]?(?!\w)/g,
}
export const CALL_RULE: RegexRule = { className: 'function', regex: /(?<![\w$])[A-Za-z_$][\w$]*(?=\()/g }
export const TYPE_NAME_RULE: RegexRule = { className: 'type', regex: /\b[A-Z][a-z]\w*/g }
