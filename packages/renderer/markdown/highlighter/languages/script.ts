import {
  CALL_RULE,
  embed,
  type Language,
  matchAt,
  type NestedAccess,
  NUMBER_RULE,
  type Rule,
  type TokenRange,
  TYPE_NAME_RULE,
  tokenizeByRules,
  wordRule,
} from '../tokenize-by-rules'
import { findExpressionEnd, isExpressionPosition, skipRegularExpression, skipStringOrComment } from './script-scanning'

const KEYWORDS = `as async await break case catch class const continue debugger default delete do else export extends
  finally for from function if import in instanceof let new of return static super switch this throw try typeof var void
  while with yield`
const TYPE_KEYWORDS = `abstract declare enum implements infer interface is keyof namespace override private protected
  public readonly satisfies type`
const VALUE_RULES = [
  wordRule('literal', 'true false null undefined NaN Infinity'),
  NUMBER_RULE,
  CALL_RULE,
  TYPE_NAME_RULE,
]
const JS_RULES = [wordRule('keyword', KEYWORDS), ...VALUE_RULES]
const TS_RULES = [
  wordRule('keyword', `${KEYWORDS} ${TYPE_KEYWORDS}`),
  wordRule('type', 'any bigint boolean never number object string symbol unknown'),
  ...VALUE_RULES,
]

const JSX_TAG = /<(\/?)(?:([A-Za-z][\w:.-]*)(?![\w,]| extends )|(?=>))/y
const JSX_TEXT = /<?[^<{]*/y
const ATTRIBUTE_NAME = /[:@A-Za-z_][\w:.-]*/y

/** Finds what the word rules must not see: comments, strings, template literals, regular expressions and JSX. */
function scanScript(text: string, nested: NestedAccess, language: string, hasJsx: boolean): TokenRange[] {
  const ranges: TokenRange[] = []
  const modes: ('code' | 'tag' | 'children')[] = []

  function mark(start: number, end: number, className: string): number {
    ranges.push({ start, end, className })
    return end
  }

  function scanTemplate(opener: number): number {
    let start = opener
    for (let index = opener + 1; index < text.length; index += 1) {
      if (text[index] === '\\') index += 1
      else if (text[index] === '`') return mark(start, index + 1, 'string')
      else if (text.startsWith('${', index)) {
        const end = findExpressionEnd(text, index + 2)
        mark(start, index, 'string')
        mark(index, index + 2, 'operator')
        for (const range of embed(nested, language, text, index + 2, end)) ranges.push(range)
        mark(index + 2, end, '')
        start = mark(end, end + 1, 'operator')
        index = end
      }
    }
    return mark(start, text.length, 'string')
  }

  function scanTagStart(index: number, mayOpen: boolean): number | null {
    const [head, slash = '', name = ''] = matchAt(JSX_TAG, text, index) ?? []
    if (head === undefined || (slash === '' && !mayOpen)) return null
    const end = mark(index + head.length - name.length, index + head.length, 'tag')
    if (slash === '') modes.push('tag')
    else if (modes.at(-1) === 'children') modes.pop()
    return slash !== '' && text[end] === '>' ? end + 1 : end
  }

  function scanInTag(index: number): number {
    if (text[index] === '>') {
      modes.pop()
      if (text[index - 1] !== '/') modes.push('children')
      return index + 1
    }
    const stringEnd = skipStringOrComment(text, index)
    if (stringEnd !== null) return mark(index, stringEnd, text[index] === '/' ? 'comment' : 'string')
    const name = matchAt(ATTRIBUTE_NAME, text, index)?.[0]
    return name === undefined ? index + 1 : mark(index, index + name.length, 'attr')
  }

  function scanChildren(index: number): number {
    return scanTagStart(index, true) ?? mark(index, index + (matchAt(JSX_TEXT, text, index)?.[0].length || 1), '')
  }

  function scanCode(index: number): number {
    const character = text.charAt(index)
    if (character === '`') return scanTemplate(index)
    if (character === '}') modes.pop()
    if (character === '<' && hasJsx) return scanTagStart(index, isExpressionPosition(text, index)) ?? index + 1
    if (!`"'/`.includes(character)) return index + 1
    const end = skipStringOrComment(text, index)
    if (end !== null) return mark(index, end, character === '/' ? 'comment' : 'string')
    return isExpressionPosition(text, index) ? mark(index, skipRegularExpression(text, index), 'literal') : index + 1
  }

  let index = 0
  while (index < text.length) {
    const mode = modes.at(-1)
    if (text[index] === '{') {
      modes.push('code')
      index += 1
    } else if (mode === 'tag') index = scanInTag(index)
    else index = mode === 'children' ? scanChildren(index) : scanCode(index)
  }
  return ranges
}

function defineScriptLanguage(name: string, aliases: string[], rules: Rule[], hasJsx: boolean): Language {
  return {
    name,
    aliases,
    // A range without a class only keeps the word rules out.
    tokenize: (text, nested) =>
      tokenizeByRules(text, rules, scanScript(text, nested, name, hasJsx)).filter(({ className }) => className !== ''),
  }
}

export const scriptLanguages = [
  defineScriptLanguage('js', ['javascript', 'mjs', 'cjs'], JS_RULES, true),
  defineScriptLanguage('jsx', [], JS_RULES, true),
  defineScriptLanguage('ts', ['typescript', 'mts'], TS_RULES, false),
  defineScriptLanguage('tsx', [], TS_RULES, true),
]
