import { countTokens } from '../model/count-tokens'
import { INSTRUCTIONS } from '../model/instructions'
import { ModelFailure } from '../model/model-failure'
import { type Writer, writeText } from '../model/write-text'

const PART_TOKENS = 2000
const MAX_TITLE_LENGTH = 80
const MAX_SUMMARY_LENGTH = 4000
/** Some models write a title as a heading, in bold or in quotation marks. */
const AROUND_TITLE = /^(?:#+ )?(?:[*"“]+([^*"“”]+)[*"”]+$)?/
/** Of a long text, for the summaries of its parts. */
const MAX_SHARE = 0.8

/** Has the language model name a text. A long one is named by its beginning. Empty when it wrote no title. */
export async function writeTitle(model: Writer, text: string, signal: AbortSignal): Promise<string> {
  const [beginning = ''] = splitText(text, PART_TOKENS)
  const title = await writeText(model, { instructions: INSTRUCTIONS.title, text: beginning, signal, maxLength: 1000 })
  const [firstLine = ''] = title.split('\n')
  const plain = firstLine.replace(AROUND_TITLE, '$1').trim()
  return plain.length > MAX_TITLE_LENGTH ? '' : plain
}

/** Has the language model summarise a text: a long one in parts, and then their summaries. */
export async function writeSummary(model: Writer, text: string, signal: AbortSignal): Promise<string> {
  const summaries: string[] = []
  for (const part of splitText(text, PART_TOKENS)) {
    const request = { instructions: INSTRUCTIONS.summary, text: part, signal, maxLength: MAX_SUMMARY_LENGTH }
    summaries.push(await writeText(model, request))
  }
  const [only = ''] = summaries
  if (summaries.length < 2) return only
  const joined = summaries.join('\n\n')
  // A model that only repeats the text would never come to an end.
  if (joined.length > text.length * MAX_SHARE) throw new ModelFailure('unusable')
  return writeSummary(model, joined, signal)
}

/** Cuts at the ends of sentences where it can. */
export function splitText(text: string, maxTokens: number): string[] {
  const parts: string[] = []
  let part = ''
  for (const sentence of text.match(/[\s\S]{1,800}?(?:[.!?。！？]+\s*|\n+|$)|[\s\S]{800}/g) ?? []) {
    if (part !== '' && countTokens(part + sentence) > maxTokens) {
      parts.push(part)
      part = ''
    }
    part += sentence
  }
  return part.trim() === '' ? parts : [...parts, part]
}
