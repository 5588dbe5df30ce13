import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { API_CODE } from '#shared/backend-api/codes'
import { lenientList } from '#shared/backend-api/lenient'
import { translateMemo } from '#shared/backend-api/memo-translation'
import type { BackendServices } from '../area'
import { ApiRefusal } from '../http/refusals'
import { requireMemo } from './memo-calls'
import type { NoteChanges } from './note-changes'
import { parseStoredField } from './stored-speech'

const BATCH_DELAY_MS = 150
const MAX_BATCHES = 20

const entriesSchema = lenientList(z.looseObject({ start: z.number(), end: z.number(), text: z.string() }))
const readEntries = (stored: unknown) => entriesSchema.parse(parseStoredField(stored)) ?? []

/**
 * No language model runs here: a translation is the sentence with the language in front. Each batch is stored, so a
 * run that was cut off is continued by the next one in the same language.
 */
export function addMemoTranslationCall({ routes, store }: BackendServices, changes: NoteChanges): void {
  routes.stream(translateMemo, async ({ account, body: { noteId, language, ...source } }, open) => {
    const { note, memo } = requireMemo(account, source.sourceId, noteId)
    const { audio } = memo
    const sentences = readEntries(audio?.sentences)
    if (audio === undefined || sentences.length === 0) throw new ApiRefusal(API_CODE.memoNotReady, 'No transcript')

    const corrected = new Map(readEntries(audio.modifiedSentences).map(({ start, text }) => [start, text]))
    const readTranslated = () => readEntries(audio.translatedSentences).filter((entry) => entry.language === language)
    const done = new Set(readTranslated().map(({ start }) => start))
    const waiting = sentences.filter(({ start }) => !done.has(start))
    const progress = () => ({ total: sentences.length, translated: sentences.length - waiting.length })
    const batchSize = Math.max(2, Math.ceil(sentences.length / MAX_BATCHES))

    const stream = open()
    stream.send('started', { ...progress(), ...source, language })
    while (waiting.length > 0) {
      await sleep(BATCH_DELAY_MS)
      if (stream.signal.aborted) break
      const batch = waiting.splice(0, batchSize).map(({ start, end, text }) => ({
        start,
        end,
        language,
        text: `[${language}] ${corrected.get(start) ?? text}`,
      }))
      const byStart = new Map([...readTranslated(), ...batch].map((entry) => [entry.start, entry]))
      audio.translatedSentences = JSON.stringify([...byStart.values()])
      store.save()
      stream.send('batch', { ...progress(), sentences: batch })
    }
    changes.announce(account, note)
    stream.send('completed', { ...progress(), ...source })
    stream.end()
  })
}
