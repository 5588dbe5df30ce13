/** The languages that the model knows. Any other would end the process. */
const MODEL_LANGUAGES = new Set(
  (
    'af am ar as az ba be bg bn bo br bs ca cs cy da de el en es et eu fa fi fo fr gl gu ha haw he hi hr ht hu hy id is ' +
    'it ja jw ka kk km kn ko la lb ln lo lt lv mg mi mk ml mn mr ms mt my ne nl nn no oc pa pl ps pt ro ru sa sd si sk ' +
    'sl sn so sq sr su sv sw ta te tg th tk tl tr tt uk ur uz vi yi yo zh'
  ).split(' '),
)

const OTHER_NAMES: Record<string, string> = { fil: 'tl', nb: 'no', jv: 'jw', yue: 'zh', cmn: 'zh' }

function parseLocale(name: string | null): Intl.Locale | null {
  try {
    return name === null ? null : new Intl.Locale(name)
  } catch {
    return null
  }
}

/** The model's name of a language that a client names, such as "zh-Hant" or "eng"; null where it must be found out. */
export function toModelLanguage(name: string | null): string | null {
  const language = parseLocale(name)?.language ?? ''
  const code = OTHER_NAMES[language] ?? language
  return MODEL_LANGUAGES.has(code) ? code : null
}

export type ChineseScript = 'Hans' | 'Hant'

/** Simplified where nothing says otherwise. */
export function chineseScriptOf(name: string | null): ChineseScript {
  return parseLocale(name)?.maximize().script === 'Hant' ? 'Hant' : 'Hans'
}
