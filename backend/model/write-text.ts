import type { LanguageModel } from './language-model'
import { ModelFailure } from './model-failure'

interface TextRequest {
  readonly instructions: string
  readonly text: string
  /** The user's own words, if the text says more. */
  readonly source?: string
  readonly signal: AbortSignal
  /** A model that writes more than this has lost the thread. */
  readonly maxLength: number
  onPiece?(): void
}

const FENCE = /^```[^\n]*\n([\s\S]*?)\n?```$/
/** "Sure!", in other languages. */
const CONSENT = String.raw`(?:gerne?|natürlich|klar|selbstverständlich|bien sûr|avec plaisir|¡?claro|¡?por supuesto|はい|承知[^。、\n]*|かしこまりました)[\s!.,、。]+`
const INTRODUCTION = new RegExp(
  String.raw`^(?:${CONSENT})*(?:sure|certainly|of course|okay|here|the (?:\w+ ){0,2}(?:text|version|translation|summary|title)|hier|voici|aquí|aqui|以下|こちら|这是|這是|好的)[^\n]{0,80}[:：]\s*\n+(?=\S)`,
  'i',
)
/** What the instructions put around a text. */
const TAGS = /<\/?(?:text|material)\b[^>]*>\s?/
const QUOTES = [/^"([^"]*)"$/, /^“([^”]*)”$/, /^„([^“”]*)[“”]$/, /^«\s*([^»]*?)\s*»$/, /^「([^」]*)」$/]
/** Whatever the line says, it is an introduction when all the rest is quoted. */
const LINE_AND_REST = /^[^\n]{1,200}[:：]\s*\n\s*\n([\s\S]+)$/

/** The text that was asked for, without what a model likes to put around it. `source` is what it was made from. */
export function unwrapText(answer: string, source: string): string {
  let text = answer.trim()
  if (!INTRODUCTION.test(source.trimStart())) text = text.replace(INTRODUCTION, '').trim()
  const [, quoted = ''] = LINE_AND_REST.exec(text) ?? []
  if ([FENCE, ...QUOTES].some((quotes) => quotes.test(quoted)) && !LINE_AND_REST.test(source)) text = quoted
  if (!FENCE.test(source.trim())) text = text.replace(FENCE, '$1').trim()
  if (!TAGS.test(source)) text = text.replace(new RegExp(TAGS, 'g'), '').trim()
  for (const quotes of QUOTES) if (!quotes.test(source.trim())) text = text.replace(quotes, '$1')
  return text.trim()
}

/** Has the model make a new text from the user's, and returns that alone. Rejects with a `ModelFailure` if there is none. */
export async function writeText(
  model: LanguageModel,
  { instructions, text, source = text, signal, maxLength, onPiece }: TextRequest,
): Promise<string> {
  let answer = ''
  const messages = [
    { role: 'system', content: instructions },
    { role: 'user', content: text },
  ] as const
  for await (const piece of model.write(() => messages, signal)) {
    onPiece?.()
    if (piece.kind === 'text') answer += piece.text
    if (answer.length > maxLength) throw new ModelFailure('unusable')
  }
  // Some servers pass only the end of the thinking on.
  const written = unwrapText(answer.replace(/^[\s\S]*<\/think>/, ''), source)
  if (written === '') throw new ModelFailure('unusable')
  return written
}
