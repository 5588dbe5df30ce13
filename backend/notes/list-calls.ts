import type { CallBody } from '#shared/backend-api/call'
import { getNoteDetail } from '#shared/backend-api/note-detail'
import { listNotes, listNoteTags, NOTE_SORT_MODE, searchNotes } from '#shared/backend-api/notes'
import { listShares } from '#shared/backend-api/shares'
import { mergeTagLists } from '#shared/note-domain/hashtags'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { toNoteDetail, toNoteRecord } from './note-views'
import { excerptOf, titleRankOf } from './search-excerpt'
import { hasTag, isInTopic, requireNote, type StoredNote, tagsOf } from './stored-note'

const PAGE_SIZE = 20

const collator = new Intl.Collator('en', { numeric: true, sensitivity: 'base' })

/** Everything that reads notes. */
export function addListCalls({ routes, files, noteSearch }: BackendServices): void {
  routes.read(listNotes, ({ account, body }) => {
    function timeOf({ createTime, updateTime, trashTime }: StoredNote): number {
      if (body.deleted) return trashTime ?? updateTime
      return body.sortMode === NOTE_SORT_MODE.created ? createTime : updateTime
    }
    const byPin = (a: StoredNote, b: StoredNote) => (body.deleted ? 0 : Number(b.isPinned) - Number(a.isPinned))
    const byMode = (a: StoredNote, b: StoredNote) =>
      body.sortMode === NOTE_SORT_MODE.title ? compareTitles(a, b) : timeOf(b) - timeOf(a)
    const found = findNotes(account, body).sort((a, b) => byPin(a, b) || byMode(a, b))
    const { items, ...paging } = pageOf(found, body.page, PAGE_SIZE)
    return { ...paging, records: items.map((note) => toNoteRecord(files, account, note, timeOf(note))) }
  })

  routes.read(searchNotes, ({ account, body: { keyword, page, size = PAGE_SIZE } }) => {
    const found = noteSearch
      .find(account, keyword)
      .map((note) => ({ note, rank: titleRankOf(note, keyword) }))
      .sort((a, b) => a.rank - b.rank || b.note.updateTime - a.note.updateTime)
    const records = pageOf(found, page, size).items.map(({ note }) => ({
      ...toNoteRecord(files, account, note, note.updateTime),
      excerpt: excerptOf(account, note, keyword),
    }))
    return { records, current: page, size, total: found.length }
  })

  routes.read(getNoteDetail, ({ account, params }) => toNoteDetail(files, account, requireNote(account, params.noteId)))

  routes.read(listNoteTags, ({ account }) => mergeTagLists(...liveNotesOf(account).map(tagsOf)).sort(collator.compare))

  routes.read(listShares, ({ account, body: { page, pageSize } }) => {
    const { items, ...paging } = pageOf(account.data.shares, page, pageSize)
    const records = items.map((share) => {
      if (share.sourceType !== 'note') return share
      const note = account.data.notes[share.sourceId]
      if (note === undefined) return { ...share, available: false }
      return { ...share, available: !note.isTrashed, note: toNoteRecord(files, account, note, note.updateTime) }
    })
    return { ...paging, records, hasMore: paging.current < paging.pages }
  })
}

function findNotes({ data }: Account, { topicId, tag, deleted, archived, unfiled }: CallBody<typeof listNotes>) {
  const topic = data.topics.find(({ id }) => id === topicId)
  return Object.values(data.notes).filter(
    (note) =>
      (deleted ? note.isTrashed : !note.isTrashed && note.isArchived === (archived === true)) &&
      (topicId === undefined || (topic !== undefined && isInTopic(note, topic))) &&
      (tag === undefined || hasTag(note, tag)) &&
      (!unfiled || note.parentId === null),
  )
}

function liveNotesOf({ data }: Account): StoredNote[] {
  return Object.values(data.notes).filter((note) => !note.isTrashed)
}

/** Notes without a title come last. */
function compareTitles(a: StoredNote, b: StoredNote): number {
  return Number(a.title === '') - Number(b.title === '') || collator.compare(a.title, b.title)
}

function pageOf<Item>(all: readonly Item[], page: number, size: number) {
  const items = all.slice((page - 1) * size, page * size)
  return { items, current: page, pages: Math.max(1, Math.ceil(all.length / size)) }
}
