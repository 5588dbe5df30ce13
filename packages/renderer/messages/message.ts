import type { AppLocale } from '#shared/identity/app-locale'
import { getCurrentLocale } from './current-locale'

type Texts<Text> = Readonly<Record<AppLocale, Text>>

/** A text of the application. Call it while rendering: it returns the text in the current language. */
export function message(texts: Texts<string>): () => string
export function message<Params extends object>(texts: Texts<(params: Params) => string>): (params: Params) => string
export function message(texts: Texts<string | ((params: object) => string)>) {
  return (params: object = {}) => {
    const text = texts[getCurrentLocale()]
    return typeof text === 'string' ? text : text(params)
  }
}

type PluralForms = { readonly other: string } & { readonly [Form in Intl.LDMLPluralRule]?: string }

const pluralRules = new Map<AppLocale, Intl.PluralRules>()

/** The form that the language asks for with this count; "other" serves for forms left out. */
export function plural(locale: AppLocale, count: number, forms: PluralForms): string {
  let rules = pluralRules.get(locale)
  if (rules === undefined) {
    rules = new Intl.PluralRules(locale)
    pluralRules.set(locale, rules)
  }
  return forms[rules.select(count)] ?? forms.other
}
