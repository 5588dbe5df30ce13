import type { NoteRecord } from '#shared/backend-api/notes'
import { createRecord } from '../account/account-data'
import type { BackendArea } from '../area'
import { addNoteCalls } from './note-calls'

declare module '../account/account-data' {
  interface AccountData {
    notes: Record<string, NoteRecord>
  }
}

export const notesArea: BackendArea = {
  emptyData: () => ({ notes: createRecord() }),
  start({ routes }) {
    addNoteCalls(routes)
  },
}
