import { execFile } from 'node:child_process'
import path from 'node:path'
import { SELF_CONTACT_ID } from '#shared/backend-api/contacts'
import { zonedDayOf, zonedInstant } from '#shared/calendar-domain/zoned-time'
import { cutText } from '#shared/text/cut-text'
import { foldText, toSearchedText } from '#shared/text/fold-text'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import type { StoredFile } from '../files/file-store'
import { latestNotesOf } from '../notes/latest-notes'
import { speakerNamesOf, writeOut } from '../notes/note-text'
import { hasTag, type StoredNote } from '../notes/stored-note'
import { speakerContactIdsOf } from '../notes/stored-speech'
import { splitWords } from '../words'
import { askedDaysOf } from './asked-days'
import { notesForOwnQuestion } from './own-suggestions'
import { isOnlyAboutCalls, mentionsNotes, searchWordsOf } from './search-words'
import { type Chat, type ChatQuestion, shownTurns } from './stored-chat'

/** Something that a question is answered from. */
export interface Material {
  readonly name: string
  /** Null when it has none that can be read, like a picture. */
  readonly text: string | null
  readonly note?: StoredNote
}

type Services = Pick<BackendServices, 'store' | 'searchNotesOf' | 'fileReader'>

const MAX_FOUND_NOTES = 5
/** Those that have most of the question's words. Other notes may each know one of them better. */
const MAX_BEST_NOTES = 2
/** Of the days that a question is about. */
const MAX_NOTES_OF_DAYS = 20
const MAX_READ_FILES = 20
const FILES_AT_ONCE = 4
const MAX_FILE_LENGTH = 400_000
const READ_TIMEOUT_MS = 20_000

/** What the question brings, then what earlier questions of the chat have brought. */
export async function readAttached(
  services: Services,
  account: Account,
  chat: Chat,
  question: ChatQuestion,
): Promise<Material[]> {
  const { data } = account
  const earlier = shownTurns(chat).map((turn) => turn.question)
  const questions = [question, ...earlier.filter(({ id }) => id !== question.id).reverse()]
  const noteIds = [...(chat.noteId === null ? [] : [chat.noteId]), ...questions.flatMap((asked) => asked.noteIds)]
  const topicIds = questions.flatMap((asked) => asked.topicIds)
  const inTopics = topicIds.flatMap((topicId) => notesOfTopic(account, topicId))
  const notes = new Set([...noteIds.flatMap((id) => data.notes[id] ?? []), ...inTopics])
  const asked = questions.flatMap(({ files }) => files)
  const fileIds = new Set([...asked.map(({ id }) => id), ...[...notes].flatMap(unreadFilesOf)])
  // A question that was kept as a draft for long may name a file that has been deleted.
  const missing = asked.filter(({ id }) => data.files[id] === undefined)
  const files = await readFiles(services, account, [...fileIds])
  return [
    ...[...notes].map((note) => toMaterial(account, note)),
    ...files,
    ...missing.map(({ filename: name }) => ({ name, text: null })),
  ]
}

/** The documents of found notes that hold words of the question, too. */
export async function readFilesOf(
  services: Services,
  account: Account,
  found: readonly Material[],
  question: string,
): Promise<Material[]> {
  const words = searchWordsOf(question)
  const fileIds = new Set(found.flatMap(({ note }) => (note ? documentsOf(note) : [])))
  const files = await readFiles(services, account, [...fileIds])
  return files.filter(({ text }) => {
    const folded = toSearchedText(text ?? '')
    return words.some((word) => folded.includes(word))
  })
}

async function readFiles(services: Services, account: Account, fileIds: readonly string[]): Promise<Material[]> {
  const files: Material[] = []
  const known = fileIds.flatMap((id) => account.data.files[id] ?? [])
  for (let start = 0; start < known.length; start += FILES_AT_ONCE) {
    const next = known.slice(start, start + FILES_AT_ONCE)
    const texts = await Promise.all(
      next.map((file) => (start < MAX_READ_FILES ? readFile(services, account, file) : null)),
    )
    files.push(...next.map(({ name }, index) => ({ name, text: texts[index] ?? null })))
  }
  return files
}

/** What a note's own text does not tell: its documents, and recordings without a transcript. */
function unreadFilesOf(note: StoredNote): string[] {
  return [...documentsOf(note), ...note.memos.filter(({ audio }) => audio && !audio.text).map(({ id }) => id)]
}

const documentsOf = ({ attachments }: StoredNote): string[] =>
  attachments.filter(({ type }) => type === 'document').map(({ fileId }) => fileId)

function notesOfTopic(account: Account, topicId: string): StoredNote[] {
  const topic = account.data.topics.find(({ id }) => id === topicId)
  if (topic === undefined) return []
  const isInTopic = (note: StoredNote) =>
    topic.type === 'smart' ? topic.tags.some((tag) => hasTag(note, tag)) : note.parentId === topicId
  return latestNotesOf(account).filter(isInTopic)
}

function toMaterial(account: Account, note: StoredNote): Material {
  // Who asks "What did I promise?" is one of the speakers.
  const speakerNames = speakerNamesOf(account).set(SELF_CONTACT_ID, `${account.data.user.name} (the user)`)
  const [firstLine = ''] = writeOut(note).split('\n', 1)
  return { name: note.title || cutText(firstLine, 60), text: writeOut(note, speakerNames), note }
}

/** Stored files never change, and the next question is mostly about the same ones. */
const recentTexts = new Map<string, Promise<string | null>>()

function readFile(
  { store, fileReader }: Services,
  account: Account,
  { storedAs, name }: StoredFile,
): Promise<string | null> | null {
  if (fileReader === undefined) return null
  const location = path.join(store.fileFolderOf(account.name), storedAs)
  const known = recentTexts.get(location)
  if (known !== undefined) return known
  const options = { timeout: READ_TIMEOUT_MS, killSignal: 'SIGKILL', maxBuffer: 10 * MAX_FILE_LENGTH } as const
  const text = new Promise<string | null>((resolve) => {
    execFile(process.execPath, [fileReader, location, name, String(MAX_FILE_LENGTH)], options, (error, output) =>
      resolve(error === null ? (JSON.parse(output) as string | null) : null),
    )
  })
  recentTexts.set(location, text)
  const [oldest] = recentTexts.keys()
  if (recentTexts.size > MAX_READ_FILES && oldest !== undefined) recentTexts.delete(oldest)
  return text
}

/**
 * The notes that have most to do with the question, those from the days that it names first. A word that is in few notes
 * says more. Each word also brings the note that is called like it: "What did Tom and Marit say?" is about the interviews
 * with them, though other notes mention both.
 */
export function searchMaterial(
  { searchNotesOf }: Services,
  account: Account,
  question: string,
  { timeZone, isFollowUp = false }: { timeZone?: string | undefined; isFollowUp?: boolean } = {},
): Material[] {
  const known = notesForOwnQuestion(account, question)
  if (known !== null) return known.slice(0, MAX_FOUND_NOTES).map((note) => toMaterial(account, note))
  const today = zonedDayOf(Date.now(), timeZone)
  const days = askedDaysOf(question, today)
  const [startMs = 0, endMs = 0] = days ? [days.from, days.to].map((day) => zonedInstant(day, 0, timeZone)) : []
  const isFromThen = ({ createTime }: StoredNote) => createTime >= startMs && createTime < endMs
  const count = Object.keys(account.data.notes).length
  const scores = new Map<StoredNote, number>()
  const foundByWord = searchWordsOf(question).map((word) => {
    const spoken = notesWithSpeaker(account, word)
    const found = new Set([...searchNotesOf(account, word), ...spoken])
    const weight = Math.log((count + 1) / found.size)
    for (const note of found) scores.set(note, (scores.get(note) ?? 0) + weight)
    return { found, named: new Set([...found].filter((note) => spoken.includes(note) || isInTitle(note, word))) }
  })
  const ranked = [...scores].sort(([a, x], [b, y]) => y - x || b.updateTime - a.updateTime).map(([note]) => note)
  const best = scores.get(ranked[0] as StoredNote) ?? 0
  const strong = ranked.filter((note) => (scores.get(note) ?? 0) >= best / 2)
  const ofWords = foundByWord.flatMap(({ found, named }) => {
    const isAnswered = strong.some((note) => found.has(note))
    return ranked.find((note) => named.has(note) || (!isAnswered && found.has(note))) ?? []
  })
  const found = [...new Set([...strong.slice(0, MAX_BEST_NOTES), ...ofWords, ...strong])]
    .sort((a, b) => Number(isFromThen(b)) - Number(isFromThen(a)))
    .slice(0, MAX_FOUND_NOTES)
  const isAboutCalls = isOnlyAboutCalls(question, isFollowUp && days === null)
  const isAboutNotes = isAboutCalls || mentionsNotes(question)
  // "What did we discuss yesterday?" is about the notes, too, though none of them says "discuss".
  if (days && (isAboutNotes || days.from < today) && (isAboutCalls || !found.some(isFromThen))) {
    found.unshift(...latestNotesOf(account).filter(isFromThen).slice(0, MAX_NOTES_OF_DAYS))
  }
  if (isAboutNotes && (found.length === 0 || (isAboutCalls && !days))) {
    const latest = latestNotesOf(account)
    // Much may have been written since the last call.
    const calls = isAboutCalls ? latest.filter(({ memos }) => memos.some(({ audio }) => audio)) : []
    found.unshift(...calls.slice(0, MAX_FOUND_NOTES), ...latest.slice(0, MAX_FOUND_NOTES))
  }
  return [...new Set(found)].map((note) => toMaterial(account, note))
}

const isInTitle = ({ title }: StoredNote, word: string) =>
  foldText(title).includes(word) && splitWords(title).includes(word)

/** The search does not look for names, which stand beside the transcript. */
function notesWithSpeaker({ data }: Account, word: string): StoredNote[] {
  const named = data.contacts.filter(({ name }) => toSearchedText(name).includes(word))
  if (named.length === 0) return []
  return Object.values(data.notes).filter((note) => {
    const speakerIds = speakerContactIdsOf(note)
    return !note.isTrashed && named.some(({ contactId }) => speakerIds.has(contactId))
  })
}
