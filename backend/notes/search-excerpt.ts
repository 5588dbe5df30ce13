import { cutText } from '#shared/text/cut-text'
import { asFolded, foldQuery, foldText, queryWords, toSearchedText, unfoldedLength } from '#shared/text/fold-text'
import type { Account } from '../account/account-store'
import { namesOf, textsBelowTitle } from './note-search'
import type { StoredNote } from './stored-note'

const LENGTH = 300
/** What is shown before the words, so that they make sense. */
const LEAD_LENGTH = 40

/** Notes that are called what was searched for, then those with all of its words in their titles, then the others. */
export function titleRankOf(note: StoredNote, keyword: string): number {
  const names = namesOf(note).map(foldQuery)
  if (asFolded([foldQuery(keyword)]).some((wanted) => names.includes(wanted))) return 0
  const words = queryWords(keyword)
  const searched = namesOf(note).map(toSearchedText)
  return searched.some((name) => words.every((word) => name.includes(word))) ? 1 : 2
}

/** The text around the whole phrase, or else around its first word that occurs below the title. */
export function excerptOf(account: Account, note: StoredNote, keyword: string): string | undefined {
  const texts = textsBelowTitle(account, note).map((text) => text.normalize('NFC'))
  for (const wanted of asFolded([foldQuery(keyword), ...queryWords(keyword)])) {
    for (const text of texts) {
      const at = foldText(text).indexOf(wanted)
      if (at !== -1) return cutAround(text, unfoldedLength(text, at + 1) - 1)
    }
  }
  return undefined
}

function cutAround(text: string, at: number): string {
  if (at <= LEAD_LENGTH) return cutText(text, LENGTH)
  const from = cutText(text, at - LEAD_LENGTH).length
  // Whole words, where the text has spaces between them, without the marks of a list.
  const lead = text.slice(from, at).replace(/^\S*\s+(?:[-*+>#]+\s+)?(?:\[[ x]\]\s+)?/, '')
  return `…${lead}${cutText(text.slice(at), LENGTH - LEAD_LENGTH)}`
}
