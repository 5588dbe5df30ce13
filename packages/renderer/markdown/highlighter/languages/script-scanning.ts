import { matchAt, offsetAfter, QUOTED_STRING, SLASH_COMMENT } from '../tokenize-by-rules'

const STRING_OR_COMMENT = new RegExp(`${QUOTED_STRING.source}|${SLASH_COMMENT.source}`, 'y')
const KEYWORD_BEFORE_EXPRESSION = /\b(?:return|typeof|case|default|in|of|yield|await|void|throw|else)$/

/** Returns the offset after the string or comment at `index`, or null when none begins there. */
export function skipStringOrComment(text: string, index: number): number | null {
  const match = matchAt(STRING_OR_COMMENT, text, index)
  return match === null ? null : index + match[0].length
}

/** Returns the offset of the "}" that ends the expression beginning at `start`, or the end of the text. */
export function findExpressionEnd(text: string, start: number): number {
  // What closes each brace and template literal that is open.
  const closers: string[] = []
  let index = start
  while (index < text.length) {
    const character = text[index]
    const inTemplate = closers.at(-1) === '`'
    const skipped = inTemplate ? null : skipStringOrComment(text, index)
    if (skipped !== null) index = skipped - 1
    else if (character === '\\') index += 1
    else if (character === closers.at(-1)) closers.pop()
    else if (character === '{' && (!inTemplate || text[index - 1] === '$')) closers.push('}')
    else if (character === '`') closers.push('`')
    else if (character === '}' && !inTemplate) return index
    index += 1
  }
  return text.length
}

/** Whether an expression may begin at `index`, judged by what comes before it. */
export function isExpressionPosition(text: string, index: number): boolean {
  let end = index
  while (end > 0 && /\s/.test(text.charAt(end - 1))) end -= 1
  if (end === 0 || '([{,;:=!&|?+-*%>~^'.includes(text.charAt(end - 1))) return true
  return KEYWORD_BEFORE_EXPRESSION.test(text.slice(Math.max(0, end - 8), end))
}

/** Returns the offset after the regular expression at `start`. One without an end stops at the end of its line. */
export function skipRegularExpression(text: string, start: number): number {
  const match = matchAt(/\/(?:[^/\\[\n]|\\.|\[(?:[^\]\\\n]|\\.)*\])+\/[a-z]*/y, text, start)
  return match === null ? offsetAfter(text, '\n', start) : start + match[0].length
}
