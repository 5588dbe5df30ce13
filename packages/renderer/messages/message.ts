// How the texts read, in each language as if it were the original:
// - An error says what failed, what is safe and what helps: "The note was not saved. Your text is kept here. Try again."
// - A button names its act: "Delete memo", not "OK". A state is no command: "Already open", not "Open".
// - Every "it" has its noun in the same text. Labels and buttons may be gone when somebody reads it.
// - No words of developers: build, cleanup, authentication, inline. No word-for-word translations: read it aloud.
// - One thing has one word, on every screen: network (not connection), image (not photo), app, sign in.
// - A text that can concern several things takes their count and uses `plural`, or a form that fits any number.
// - Names stand in the language's own quotation marks, and Chinese and Japanese have no space beside a Chinese name.
// - A consent or a warning says who may do what, and what happens afterwards: "will", not "is".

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
