import { INSTRUCTIONS } from './instructions'
import type { LanguageModel } from './language-model'
import { ModelFailure } from './model-failure'
import { writeText } from './write-text'

const NUMBERED = /^\s*(\d+)\s*[.:)|、：．-]?\s*(\S.*)$/
const maxLengthOf = (text: string) => 100 + 10 * text.length

/**
 * Translates each text by itself, so that none gets the translation of its neighbour. Several are asked for at once; if
 * one is missing in the answer or comes twice, the others may have moved, so that each is then asked for alone. Null for
 * one of which the model makes nothing.
 */
export async function translateLines(
  model: LanguageModel,
  texts: readonly string[],
  { language, signal }: { readonly language: string; readonly signal: AbortSignal },
): Promise<(string | null)[]> {
  const lines = texts.map((text) => text.replace(/\s+/g, ' ').trim())
  if (lines.length > 1) {
    const text = lines.map((line, index) => `${index + 1}. ${line}`).join('\n')
    const request = { instructions: INSTRUCTIONS.translateLines(language), text, signal, maxLength: maxLengthOf(text) }
    const answer = await writeText(model, request).catch(ignoreNoText)
    const translated = readLines(answer, lines.length)
    if (translated !== null) return translated
  }
  const translated: (string | null)[] = []
  for (const text of lines) {
    const request = { instructions: INSTRUCTIONS.translate(language), text, signal, maxLength: maxLengthOf(text) }
    const ask = () => writeText(model, request).catch(ignoreNoText)
    const answer = (await ask()) || (await ask())
    translated.push(answer.replace(/\s+/g, ' ') || null)
  }
  return translated
}

/** Also of an answer that broke off: some servers end it for the next request, such as a dictation's. */
function ignoreNoText(error: unknown): string {
  if (error instanceof ModelFailure && ['unusable', 'broken off'].includes(error.problem)) return ''
  throw error
}

/** Null unless each number is there once, in its order. */
function readLines(answer: string, count: number): string[] | null {
  const lines = answer.split('\n').filter((line) => line.trim() !== '')
  const found = lines.map((line) => NUMBERED.exec(line) ?? [])
  const isWhole = found.length === count && found.every(([, number], index) => Number(number) === index + 1)
  return isWhole ? found.map(([, , text = '']) => text.trim()) : null
}
