import { addNote, listNotes, NOTE_SORT_MODE, type NoteRecord } from '#shared/backend-api/notes'
import type { CallRoutes } from '../http/call-routes'

const PAGE_SIZE = 20

export function addNoteCalls(routes: CallRoutes): void {
  routes.answer(addNote, ({ account: { data }, body: { noteId, source, type, title = '' } }) => {
    data.notes[noteId] ??= {
      id: noteId,
      title,
      summary: '',
      content: '',
      type,
      state: 2,
      source,
      isPinned: false,
      isArchived: false,
      isTrashed: false,
      tags: [],
      parentId: null,
      coverUrls: [],
      isLongVoice: false,
      displayTime: new Date().toISOString(),
    }
    return noteId
  })

  routes.answer(listNotes, ({ account, body }) => {
    const { page, sortMode, topicId, tag, deleted = false, archived = false, unfiled = false } = body
    const found = Object.values(account.data.notes).filter(
      (note) =>
        note.isTrashed === deleted &&
        note.isArchived === archived &&
        (tag === undefined || note.tags.includes(tag)) &&
        (topicId === undefined || note.parentId === topicId) &&
        (!unfiled || note.parentId === null),
    )
    const sorted = sortMode === NOTE_SORT_MODE.title ? found.toSorted(byTitle) : found.toSorted(newestFirst)
    const first = (page - 1) * PAGE_SIZE
    const pages = Math.max(1, Math.ceil(found.length / PAGE_SIZE))
    return { records: sorted.slice(first, first + PAGE_SIZE), current: page, pages }
  })
}

const byTitle = (a: NoteRecord, b: NoteRecord) => a.title.localeCompare(b.title)
const newestFirst = (a: NoteRecord, b: NoteRecord) => b.displayTime.localeCompare(a.displayTime)
