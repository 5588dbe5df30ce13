import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import type { Note } from '../notes/model/note'

interface DraftNoteFields {
  readonly title: string
  readonly source: string
  readonly createdAt: string
}

/** What the page shows for a note until the backend's own record arrives. */
export function buildDraftNote({ title, source, createdAt }: DraftNoteFields): Note {
  return {
    meta: {
      title: title.trim(),
      summary: '',
      createTime: createdAt,
      updateTime: createdAt,
      source,
      color: null,
      tags: [],
      type: 'note',
      state: TRANSCRIPTION_STATE.done,
      isPinned: false,
      isTrashed: false,
      parentId: null,
      folderName: null,
    },
    content: '',
    queries: [],
    audioNotes: [],
    memos: [],
    chat: [],
    attachments: { images: [], files: [], cards: [] },
    timeline: [],
  }
}
