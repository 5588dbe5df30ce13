import { expect, test, vi } from 'vitest'
import { createFakeDrafts } from '#renderer/data/drafts/drafts.fixture'
import { markNoteUnsent } from '#renderer/data/drafts/unsent-notes'
import { API_CODE } from '#shared/backend-api/codes'
import { listNotesWithDraft, writeDraft } from './chat-drafts'
import { discardWithNotes } from './discard-with-notes'

test.each([
  [{ kind: 'trash' }, ['stored', 'unsent']],
  [{ kind: 'notes', noteIds: ['gone', 'stored', 'unsent'] }, ['stored', 'unsent']],
  [{ kind: 'notes', noteIds: ['stored'] }, ['gone', 'stored', 'unsent']],
  [{ kind: 'memo', noteId: 'gone', memoId: 'm1' }, ['gone', 'stored', 'unsent']],
] as const)('after the deletion %j, the words beside the notes %j stay', async (deletion, kept) => {
  const { context } = createFakeDrafts()
  for (const noteId of ['gone', 'stored', 'unsent']) writeDraft(context, `note-${noteId}`, { query: 'Why?' })
  markNoteUnsent(context, 'unsent')
  vi.stubGlobal('navigator', { userAgent: '', onLine: true })
  vi.stubGlobal('fetch', async (url: string) =>
    Response.json(
      String(url).includes('stored') ? { code: 0, data: { noteId: 'stored' } } : { code: API_CODE.noteNotFound },
    ),
  )
  await discardWithNotes(deletion, 'token', context)
  expect(listNotesWithDraft(context)).toEqual(kept)
})
