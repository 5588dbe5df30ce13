/*
 * Describes languages that can be coloured from word lists and a pattern each for comments and
 * strings. `defineKeywordLanguage` turns such a description into a `Language` whose `tokenize`
 * hands a prepared list of rules to `tokenizeByRules`. Numbers, calls, type names and `$`
 * variables follow the same rules in all of them, so an entry states just what sets its language
 * apart. There is no parsing: a listed word is matched by its spelling and not by its role.
 */
import {
  CALL_RULE,
  firstOf,
  type Language,
  NUMBER_RULE,
  QUOTED_STRING,
  type Rule,
  SLASH_COMMENT,
  TYPE_NAME_RULE,
  tokenizeByRules,
  wordRule,
} from '../tokenize-by-rules'

interface KeywordLanguage {
  name: string
  aliases?: string[]
  /** Words are given as one text with spaces between them. */
  keywords: string
  /**
   * Built-in types by name. Types that are not listed are left to the general `TYPE_NAME_RULE`.
   */
  types: string
  /**
   * Matched with their case unless `ignoreCase` is set, which is why the PHP entry lists both
   * `null` and `NULL`.
   */
  literals: string
  /**
   * Replaces `SLASH_COMMENT` and does not add to it. PHP therefore joins the source of the default
   * to its own `#` form, which leaves out `#[` because that opens an attribute.
   */
  comment?: RegExp
  /**
   * Replaces `QUOTED_STRING` in the same way. Go puts backtick strings before the default ones,
   * and these may span lines. Rust takes a single quote just when one character or escape and a
   * closing quote follow, so `'a'` is a string but the `'a` in `&'a str` is not.
   */
  string?: RegExp
  /**
   * Reaches the three word lists alone; the comment and string patterns are passed on unchanged.
   * It makes `SELECT` and `select` the same keyword in SQL.
   */
  ignoreCase?: boolean
}

export function defineKeywordLanguage(language: KeywordLanguage): Language {
  const { name, aliases, comment = SLASH_COMMENT, string = QUOTED_STRING } = language
  const flags = language.ignoreCase ? 'gi' : 'g'
  // Comments and strings share one rule because the one that begins first must win: `"a // b"` is
  // a string, and the apostrophe in `// don't` opens nothing. The rules after it go from exact
  // words to general shapes. A keyword before a parenthesis, as in `if (x)`, can look like a call,
  // so the word lists stand before `CALL_RULE`, and listed types stand before `TYPE_NAME_RULE`.
  const rules: Rule[] = [
    firstOf({ comment, string }),
    { className: 'variable', regex: /\$[A-Za-z_]\w*/g },
    wordRule('keyword', language.keywords, flags),
    wordRule('type', language.types, flags),
    wordRule('literal', language.literals, flags),
    NUMBER_RULE,
    CALL_RULE,
    TYPE_NAME_RULE,
  ]
  // The rules are built once for a language and shared by its calls, so tokenizing a text compiles
  // no word list again.
  return { name, aliases, tokenize: (text) => tokenizeByRules(text, rules) }
}

/**
 * The C++ entry begins with this list, so a word added here is coloured in both languages. It
 * includes the names of preprocessor directives, such as `ifndef`.
 */
const C_KEYWORDS = `break case const continue default define do else endif enum extern for goto if ifdef ifndef include
  inline return sizeof static struct switch typedef union volatile while`
const C_TYPES = 'bool char double float int long short signed size_t unsigned void'

/**
 * A word that is a keyword just in some places, such as `get` or `record` in C#, is coloured
 * wherever it stands, also as a plain name. Weigh that before adding a common word. Comment
 * patterns that allow `$` in place of the closing sign, as in SQL, let an unfinished block comment
 * run to the end of the text.
 */
const LANGUAGES: KeywordLanguage[] = [
  {
    name: 'csharp',
    aliases: ['cs', 'c#'],
    keywords: `abstract as async await base break case catch checked class const continue default delegate do else enum
      event explicit extern finally fixed for foreach get goto if implicit in interface internal is lock namespace new
      operator out override params private protected public readonly record ref return sealed set sizeof stackalloc
      static struct switch this throw try typeof unchecked unsafe using var virtual volatile while yield`,
    types: 'bool byte char decimal double float int long object sbyte short string uint ulong ushort void',
    literals: 'true false null',
  },
  {
    name: 'php',
    keywords: `abstract and array as break callable case catch class clone const continue declare default do echo else
      elseif empty enum extends final finally fn for foreach function global if implements include include_once
      instanceof insteadof interface isset list match namespace new or print private protected public readonly require
      require_once return static switch throw trait try unset use var while xor yield`,
    types: 'bool float int iterable mixed object string void never self parent',
    literals: 'true false null TRUE FALSE NULL',
    comment: new RegExp(`#(?!\\[).*|${SLASH_COMMENT.source}`),
  },
  { name: 'c', aliases: ['h'], keywords: C_KEYWORDS, types: C_TYPES, literals: 'true false NULL' },
  {
    name: 'cpp',
    aliases: ['c++', 'cc', 'hpp'],
    keywords: `${C_KEYWORDS} auto catch class constexpr delete explicit friend namespace new noexcept operator override
      private protected public template this throw try typename using virtual`,
    types: C_TYPES,
    literals: 'true false nullptr NULL',
  },
  {
    name: 'java',
    keywords: `abstract assert break case catch class continue default do else enum extends final finally for if
      implements import instanceof interface new package private protected public record return static super switch
      synchronized this throw throws try var volatile while`,
    types: 'boolean byte char double float int long short void',
    literals: 'true false null',
  },
  {
    name: 'kotlin',
    aliases: ['kt'],
    keywords: `as break by catch class companion continue data do else enum finally for fun if import in interface is
      object open override package private protected return sealed super suspend this throw try val var when while`,
    types: 'Any Boolean Double Float Int Long String Unit',
    literals: 'true false null',
  },
  {
    name: 'swift',
    keywords: `actor as async await break case catch class continue default defer do else enum extension for func guard
      if import in init is let private protocol public return self some static struct switch throw throws try var where
      while`,
    types: 'Any Bool Double Float Int String Void',
    literals: 'true false nil',
  },
  {
    name: 'go',
    aliases: ['golang'],
    keywords: `break case chan const continue default defer else fallthrough for func go goto if import interface map
      package range return select struct switch type var`,
    types: 'any bool byte error float32 float64 int int8 int16 int32 int64 rune string uint uint8 uint16 uint32 uint64',
    literals: 'true false nil iota',
    string: new RegExp(`\`[^\`]*\`?|${QUOTED_STRING.source}`),
  },
  {
    name: 'rust',
    aliases: ['rs'],
    keywords: `as async await break const continue crate dyn else enum extern fn for if impl in let loop match mod move
      mut pub ref return self static struct super trait type unsafe use where while`,
    types: 'bool char f32 f64 i8 i16 i32 i64 i128 isize str u8 u16 u32 u64 u128 usize',
    literals: 'true false None',
    // A lone apostrophe begins a lifetime.
    string: /"(?:[^"\\]|\\[\s\S])*"?|'(?:[^'\\]|\\.)'/,
  },
  {
    name: 'ruby',
    aliases: ['rb'],
    keywords: `and begin break case class def do else elsif end ensure for if in module next not or raise require rescue
      return self super then unless until when while yield`,
    types: 'Array Float Hash Integer String Symbol',
    literals: 'true false nil',
    comment: /#.*/,
  },
  {
    name: 'sql',
    aliases: ['mysql', 'postgresql', 'sqlite'],
    keywords: `add all alter and as asc between by case create default delete desc distinct drop else end exists foreign
      from group having if in index inner insert into is join key left like limit not offset on or order outer primary
      references right select set table then union unique update values view when where with`,
    types: 'bigint boolean char date decimal float int integer numeric real serial text timestamp varchar',
    literals: 'true false null',
    comment: /--.*|\/\*[\s\S]*?(?:\*\/|$)/,
    ignoreCase: true,
  },
]

/**
 * The conversion happens once, when the module loads. `map` also passes an index and the array,
 * which the function ignores.
 */
export const keywordLanguages = LANGUAGES.map(defineKeywordLanguage)
