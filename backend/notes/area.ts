import type { Share } from '#shared/backend-api/shares'
import type { Topic } from '#shared/backend-api/topics'
import { createRecord } from '../account/account-data'
import type { BackendArea } from '../area'
import { addCompletionCalls } from './completion-calls'
import { addListCalls } from './list-calls'
import { addMemoCalls } from './memo-calls'
import { addMemoCompletionCall } from './memo-completion'
import { addNoteCalls } from './note-calls'
import { createNoteChanges } from './note-changes'
import { generateNotes, generateShares } from './seed/generate-notes'
import { seedNotes } from './seed/seed-notes'
import type { StoredNote } from './stored-note'
import { addTopicCalls } from './topic-calls'

declare module '../account/account-data' {
  interface AccountData {
    notes: Record<string, StoredNote>
    /** In the user's order. */
    topics: Topic[]
    /** Newest first. */
    shares: Omit<Share, 'note'>[]
  }
}

export const notesArea: BackendArea = {
  emptyData: () => ({ notes: createRecord(), topics: [], shares: [] }),
  start(services) {
    const changes = createNoteChanges(services)
    addListCalls(services)
    addNoteCalls(services, changes)
    addMemoCalls(services, changes)
    addMemoCompletionCall(services, changes)
    addTopicCalls(services, changes)
    addCompletionCalls(services)
    return {
      seed: (account) => seedNotes(services.files, account),
      generators: { notes: generateNotes, shares: generateShares },
    }
  },
}
