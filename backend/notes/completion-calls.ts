import { completeText } from '#shared/backend-api/ai'
import type { BackendServices } from '../area'
import { polishText } from '../speech/polish-text'

const TITLE_WORDS = 7
const MAX_TITLE_LENGTH = 48
const SUMMARY_SENTENCES = 2
const TAG = /(?<!\S)#(\p{L}[\p{L}\p{N}_-]*)/gu

/** No language model runs here: the answers follow from the text by rule. */
export function addCompletionCalls({ routes }: BackendServices): void {
  routes.read(completeText, ({ body: { action, content } }) =>
    action === 'createNote' ? draftNote(content) : { context: polishText(content, 'deep') },
  )
}

/** The first words become the title, the first sentences the summary, and hashtags the tags. */
function draftNote(content: string) {
  const plain = content.replace(TAG, '').replace(/^\s*(#{1,6}|[-*>]( \[.\])?|\d+\.)\s+|[*`]/gm, '')
  const sentences = plain
    .split(/\n+|(?<=[.!?])\s+|(?<=[。！？])/u)
    .map((sentence) => sentence.trim())
    .filter(Boolean)
  const firstWords = (sentences[0] ?? '').split(/\s+/).slice(0, TITLE_WORDS).join(' ')
  return {
    title: [...firstWords]
      .slice(0, MAX_TITLE_LENGTH)
      .join('')
      .replace(/\p{P}+$/u, ''),
    summary: sentences
      .slice(0, SUMMARY_SENTENCES)
      .map((sentence) => polishText(sentence, 'deep'))
      .join(' '),
    content: content.trim(),
    tags: [...new Set([...content.matchAll(TAG)].flatMap(([, tag]) => tag ?? []))],
  }
}
