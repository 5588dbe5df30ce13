/*
 * Defines the highlighting of configuration and data formats, stylesheets and diffs through lists
 * of patterns. YAML goes through `tokenizeByRules`, because its block scalars depend on
 * indentation and need a collector of their own. The others go through `tokenizeByExclusiveRules`
 * with patterns alone. The order within a list matters, since several patterns can fit the same
 * text.
 */
import {
  CALL_RULE,
  firstOf,
  type Language,
  NUMBER_RULE,
  QUOTED_STRING,
  type RegexRule,
  type Rule,
  SLASH_COMMENT,
  type TokenRange,
  tokenizeByExclusiveRules,
  tokenizeByRules,
  wordRule,
} from '../tokenize-by-rules'

/**
 * A `#` opens a comment just at the start or after whitespace, so `a#b` stays whole, and a quote
 * after a word character, as in `it's`, opens no string. The closing quote is optional: an
 * unfinished string ends with its line.
 */
const STRINGS_AND_COMMENTS = firstOf({ string: /(?<!\w)(?:"(?:[^"\\\n]|\\.)*"?|'[^'\n]*'?)/, comment: /(?<!\S)#.*/ })
const LITERALS = wordRule('literal', 'true false null')
/**
 * Group 1 takes the spaces and list dashes before the key, so its length is the column of the key:
 * 4 for `  - run: |`.
 */
const BLOCK_SCALAR_KEY = /^([ -]*)[^\s:#-][^:]*: +[|>][+-]?[ \t]*(?:#.*)?$/

/**
 * After a block key, blank lines and lines indented deeper than the key belong to its text. The
 * first other line ends it and is itself tested as a key. In `a: |`, `  b: 1`, `c: 2` the key has
 * indent 0, so the line with indent 2 becomes a string and the one with indent 0 does not.
 */
function collectBlockScalars(text: string): TokenRange[] {
  const ranges: TokenRange[] = []
  let keyIndent: number | undefined
  let start = 0
  for (const line of text.split('\n')) {
    const indent = line.search(/\S/)
    if (keyIndent !== undefined && (indent < 0 || indent > keyIndent)) {
      ranges.push({ start, end: start + line.length, className: 'string' })
    } else {
      keyIndent = BLOCK_SCALAR_KEY.exec(line)?.[1]?.length
    }
    // The extra 1 stands for the line feed that `split` removed. Without it, ranges would drift by
    // one for each line.
    start += line.length + 1
  }
  return ranges
}

const YAML_RULES: Rule[] = [
  { collect: collectBlockScalars },
  STRINGS_AND_COMMENTS,
  { className: 'attr', regex: /^[ \t-]*(\w[\w./-]*)(?=:(?:\s|$))/gm, group: 1 },
  LITERALS,
  NUMBER_RULE,
]

function defineRuleLanguage(name: string, aliases: string[], rules: RegexRule[]): Language {
  return { name, aliases, tokenize: (text) => tokenizeByExclusiveRules(text, rules) }
}

/**
 * Overlapping patterns stand with the more specific one first. In a diff, `+++ b` fits both `meta`
 * and `inserted`; in CSS, `#fff` fits both the colour and the selector pattern. In JSON a string
 * followed by a colon is an `attr`, so `"a": "b"` gives an `attr` and then a `string`.
 */
export const configLanguages: Language[] = [
  { name: 'yaml', aliases: ['yml'], tokenize: (text) => tokenizeByRules(text, YAML_RULES) },
  defineRuleLanguage(
    'toml',
    ['ini', 'env', 'dotenv', 'conf', 'properties'],
    [
      STRINGS_AND_COMMENTS,
      { className: 'tag', regex: /^\[.*\]/gm },
      { className: 'attr', regex: /^[ \t]*([\w.-]+)(?=[ \t]*=)/gm, group: 1 },
      LITERALS,
      NUMBER_RULE,
    ],
  ),
  defineRuleLanguage(
    'dockerfile',
    ['docker'],
    [
      STRINGS_AND_COMMENTS,
      { className: 'keyword', regex: /^[A-Z]+\b/gm },
      { className: 'variable', regex: /\$\{?\w+\}?/g },
    ],
  ),
  defineRuleLanguage(
    'json',
    ['jsonc', 'json5', 'jsonl'],
    [
      firstOf({ attr: /(?<!\\)"(?:[^"\\\n]|\\.)*"(?=[ \t]*:)/, string: QUOTED_STRING, comment: SLASH_COMMENT }),
      LITERALS,
      NUMBER_RULE,
    ],
  ),
  defineRuleLanguage(
    'css',
    ['scss', 'less'],
    [
      firstOf({ comment: /\/\*[\s\S]*?(?:\*\/|$)/, string: QUOTED_STRING }),
      { className: 'keyword', regex: /@[\w-]+|!important/g },
      { className: 'variable', regex: /(?:--|\$)[\w-]+/g },
      { className: 'attr', regex: /(?<![\w-])[a-z-]+(?=: )/g },
      { className: 'number', regex: /#[\da-f]{3,8}\b|(?<![\w-])-?\.?\d[\d.]*(?:%|[a-z]+)?/gi },
      { className: 'tag', regex: /[.#][a-z][\w-]*/gi },
      CALL_RULE,
    ],
  ),
  defineRuleLanguage(
    'diff',
    ['patch'],
    [
      { className: 'meta', regex: /^(?:@@|\+\+\+|---|diff ).*/gm },
      { className: 'inserted', regex: /^\+.*/gm },
      { className: 'deleted', regex: /^-.*/gm },
    ],
  ),
]
