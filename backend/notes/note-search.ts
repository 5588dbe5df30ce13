import path from 'node:path'
import { recordingNamesOf } from '#shared/note-domain/recording-name'
import { queryWords, toSearchedText } from '#shared/text/fold-text'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import type { RecordMark } from '../store/record-store'
import { readSentences, textsOfLinks, withoutPictureBytes } from './note-text'
import { openSearchIndex, removeSearchIndex, type SearchIndex } from './search-index'
import { audioOf, type StoredAudio, type StoredNote } from './stored-note'

/** So long after the last change, the changed notes are added to the index. */
const QUIET_MS = 2000
/** Calls are answered between these steps. */
const STEP_MS = 20
const PAUSE_MS = 20
const RETRY_MS = 60_000

interface NoteSearchOptions extends Pick<BackendServices, 'store'> {
  readonly quietMs?: number
}

/**
 * Finds notes by words, which may be parts of longer ones and in any order. A note that changed a moment ago is not in
 * the index yet, and is searched itself.
 */
export function createNoteSearch({ store, quietMs = QUIET_MS }: NoteSearchOptions) {
  const file = path.join(store.folder, 'search.db')
  /** By account and note. */
  const marks = new Map<string, Map<string, RecordMark>>()
  let waiting: RecordMark[] = []
  /** Their words should not stay in the index. */
  let removed: number[] = []
  let index: SearchIndex | null = null
  let pending: NodeJS.Timeout | undefined

  const markOf = (account: string, noteId: string) => marks.get(account)?.get(noteId)

  function follow(changed: readonly RecordMark[], removedIds: readonly number[] = []): void {
    const notes = changed.filter(({ field }) => field === 'notes')
    if (notes.length === 0 && removedIds.length === 0) return
    removed.push(...removedIds)
    for (const mark of notes) {
      const ofAccount = marks.get(mark.account) ?? new Map<string, RecordMark>()
      marks.set(mark.account, ofAccount.set(mark.key ?? '', mark))
    }
    waiting.push(...notes)
    schedule(quietMs)
  }

  function schedule(delayMs: number): void {
    clearTimeout(pending)
    pending = setTimeout(indexSome, delayMs).unref()
  }

  function openIndex(): SearchIndex {
    if (index !== null) return index
    index = openSearchIndex(file)
    const known = new Set([...marks.values()].flatMap((ofAccount) => [...ofAccount.values()].map(({ id }) => id)))
    removed.push(...index.ids().filter((id) => !known.has(id)))
    return index
  }

  /** Adds waiting notes to the index for a moment, and goes on later. */
  function indexSome(): void {
    const accounts = new Map([...store.all()].map((account) => [account.name, account]))
    const startedAtMs = performance.now()
    try {
      const opened = openIndex()
      for (const id of removed) opened.remove(id)
      removed = []
      while (waiting.length > 0 && performance.now() - startedAtMs < STEP_MS) {
        const mark = waiting.pop()
        const account = accounts.get(mark?.account ?? '')
        const note = account?.data.notes[mark?.key ?? '']
        if (mark === undefined || account === undefined || note === undefined) continue
        if (markOf(mark.account, note.id) !== mark || opened.has(mark.id, mark.checksum)) continue
        opened.put({ id: mark.id, version: mark.checksum, text: textOf(account, note) })
      }
      if (waiting.length > 0 || opened.purge()) schedule(PAUSE_MS)
    } catch (error) {
      discardIndex(error)
    }
  }

  /** It follows from the notes, so it can be made anew. */
  function discardIndex(error: unknown): void {
    console.error(`The search index is made anew: ${(error as Error).message}`)
    index?.close()
    index = null
    removeSearchIndex(file)
    waiting = [...marks.values()].flatMap((ofAccount) => [...ofAccount.values()])
    schedule(RETRY_MS)
  }

  function close(): void {
    clearTimeout(pending)
    index?.close()
  }

  function findInIndex(words: readonly string[]): ReadonlySet<number> {
    try {
      return openIndex().find(words)
    } catch (error) {
      discardIndex(error)
      return new Set()
    }
  }

  follow(store.follow({ written: follow, close }))

  return function findNotes(account: Account, keyword: string): StoredNote[] {
    const words = queryWords(keyword)
    const found = findInIndex(words)
    return Object.values(account.data.notes).filter((note) => {
      if (note.isTrashed) return false
      const mark = markOf(account.name, note.id)
      if (mark !== undefined && index?.has(mark.id, mark.checksum)) return found.has(mark.id)
      const text = textOf(account, note)
      return words.every((word) => text.includes(word))
    })
  }
}

/** The title, or what an untitled recording is called in each language. */
export function namesOf(note: StoredNote): string[] {
  const { duration = 0 } = audioOf(note) ?? {}
  return note.title.trim() === '' && duration > 0 ? recordingNamesOf(duration) : [note.title]
}

/** Everything that can be read in a note. */
function textOf(account: Account, note: StoredNote): string {
  const texts = [...namesOf(note), ...note.tags, ...textsBelowTitle(account, note)]
  return texts.flatMap((text) => [text, ...wordsWithoutEscapes(text)].map(toSearchedText)).join('\n')
}

/** The words that markdown writes with backslashes, such as a path, as they are read. */
function wordsWithoutEscapes(text: string): string[] {
  const words = text.includes('\\') ? text.split(/\s+/) : []
  return words.filter((word) => word.includes('\\')).map((word) => word.replace(/\\([!-/:-@[-`{-~])/g, '$1'))
}

export function textsBelowTitle({ data }: Account, note: StoredNote): string[] {
  const ofMemos = note.memos.flatMap((memo) => [memo.title, memo.content, ...textsOf(memo.audio)])
  // Pictures are shown without their names.
  const documents = note.attachments.filter(({ type }) => type === 'document')
  const ofFiles = documents.map(({ fileId }) => data.files[fileId]?.name)
  return [note.summary, note.content, ...ofMemos, ...ofFiles, ...textsOfLinks(note)].map((text) =>
    withoutPictureBytes(text ?? ''),
  )
}

function textsOf(audio: StoredAudio | undefined): (string | undefined)[] {
  if (audio === undefined) return []
  return [
    audio.summary,
    audio.text,
    ...readSentences(audio.modifiedSentences).map(({ text }) => text),
    ...(audio.markers ?? []).map(({ text }) => text),
  ]
}
