import { beforeEach, expect, test, vi } from 'vitest'
import { createFakeDrafts } from '#renderer/data/drafts/drafts.fixture'
import { hasKeptEdit, messageKeyOf, readDraft, writeDraft } from './chat-drafts'
import { createQuestionOutbox, discardWritten, moveToNewChat } from './question-outbox'

const CHATS = ['s1', 's10', 'note-s1', 'new']
let drafts = createFakeDrafts()

/** Leaves a draft and a question that was not sent in every chat of two accounts. */
beforeEach(() => {
  vi.stubGlobal('navigator', { locks: { request: async () => {} } })
  drafts = createFakeDrafts()
  for (const account of ['uid-10', 'uid-1']) {
    drafts.state.account = account
    const outbox = createQuestionOutbox(drafts.context)
    for (const chat of CHATS) {
      writeDraft(drafts.context, chat, { query: 'draft' })
      outbox.hold(chat, crypto.randomUUID(), { query: 'unsent' })
    }
  }
})

test.each(CHATS)('the deletion of the chat "%s" takes along what was written for it, and nothing else', (chat) => {
  const others = [...drafts.local.keys()].filter((key) => !`${key}:`.includes(`:uid-1:${chat}:`))
  discardWritten(drafts.context, chat)
  expect([...drafts.local.keys()]).toEqual(others)
  expect(others).toHaveLength(14)
})

const EDITED = messageKeyOf({}, 's1', 'edit-q')
const EDITED_BESIDE_NOTE = messageKeyOf({ noteId: 'n' }, 's2', 'edit-q')

test.each([
  ['s1', [EDITED_BESIDE_NOTE]],
  ['s2', [EDITED]],
  ['note-n', [EDITED]],
  ['s10', [EDITED, EDITED_BESIDE_NOTE]],
])('the deletion of "%s" leaves the changes to questions %j', (chat, kept) => {
  const edits = [EDITED, EDITED_BESIDE_NOTE]
  for (const key of edits) writeDraft(drafts.context, key, { query: 'edited' })
  discardWritten(drafts.context, chat)
  expect(edits.filter((key) => hasKeptEdit(drafts.context, key, 'none'))).toEqual(kept)
})

test('changes to a question that an earlier version has kept are found, once', () => {
  writeDraft(drafts.context, 'edit-q', { query: 'edited' })
  expect(hasKeptEdit(drafts.context, EDITED, 'edit-q')).toBe(true)
  writeDraft(drafts.context, EDITED, null)
  expect(hasKeptEdit(drafts.context, EDITED, 'edit-q')).toBe(false)
})

test('what was written for a chat that is gone waits for the next new one', () => {
  const count = drafts.local.size
  writeDraft(drafts.context, EDITED, { query: 'edited' })
  writeDraft(drafts.context, messageKeyOf({}, 's1', 'answers-r'), { query: '', answers: {} })
  moveToNewChat(drafts.context, 's1')
  expect([...drafts.local.keys()].filter((key) => key.includes(':uid-1:new:'))).toHaveLength(4)
  expect(readDraft(drafts.context, 's1')).toBeNull()
  expect(drafts.local.size).toBe(count + 1)
})
