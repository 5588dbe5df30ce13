import { firstOf, type Language, NUMBER_RULE, type Rule, tokenizeByRules, wordRule } from '../tokenize-by-rules'

const RULES: Rule[] = [
  firstOf(
    {
      comment: /#.*/,
      string:
        /(?:\b(?:br|rb|fr|rf|[rubf]))?(?:"""[\s\S]*?(?:"""|$)|'''[\s\S]*?(?:'''|$)|"(?:[^"\\\n]|\\.)*"?|'(?:[^'\\\n]|\\.)*'?)/,
    },
    'gi',
  ),
  wordRule(
    'keyword',
    `and as assert async await break case class continue def del elif else except finally for from global if import in
    is lambda match nonlocal not or pass raise return try while with yield`,
  ),
  wordRule('literal', 'False None True NotImplemented Ellipsis'),
  { className: 'function', regex: /@[A-Za-z_][\w.]*/g },
  { className: 'function', regex: /\bdef[ \t]+(\w+)/dg, group: 1 },
  wordRule('type', 'bool bytes dict float frozenset int list object set str tuple type'),
  NUMBER_RULE,
]

export const python: Language = { name: 'python', aliases: ['py'], tokenize: (text) => tokenizeByRules(text, RULES) }
