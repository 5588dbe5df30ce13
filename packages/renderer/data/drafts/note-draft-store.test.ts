import { expect, onTestFinished, test, vi } from 'vitest'
import { NOTE_TITLE_ENTITY } from './autosave-turns'
import type { DraftContext } from './draft-context'
import { createFakeDrafts } from './drafts.fixture'
import { createNoteDraftStore } from './note-draft-store'
import { discardListedDraft, listNoteDrafts } from './stored-drafts'
import { findUnsentNote, markNoteUnsent, pruneUnsentNotes } from './unsent-notes'

const text = (content: string) => ({ content, color: null })
const open = (context: DraftContext, memoId = 'm') =>
  createNoteDraftStore(context, { noteId: 'n', memoId, serverValue: text('base'), isNew: false })
const textsOf = (context: DraftContext) => listNoteDrafts(context, 'n').flatMap(({ texts }) => texts)

test('moves a draft to the account once it is known, and shows it to no other account', () => {
  const { context, local, state } = createFakeDrafts()
  open(context).write(text('from an earlier sign-in'))
  state.account = context.fallback
  open(context).write(text('before the profile came'))
  state.account = 'uid-1'

  const store = open(context)
  store.activate()

  expect([...local.keys()]).toEqual(['tessaloom.memo-draft:uid-1:n:m'])
  expect(textsOf(context)).toEqual(['before the profile came\n\nfrom an earlier sign-in'])
  expect(textsOf({ ...context, account: () => 'uid-2', fallback: 'other' })).toEqual([])
})

test('joins what two windows write into one memo, and offers the last title of each', () => {
  const { context } = createFakeDrafts()
  const [first, second] = [open(context), open(context)]
  const show = (store: typeof first) => store.getSnapshot().draft?.value.content ?? 'base'
  for (const typed of [' here', ' and now']) {
    first.write(text(show(first).replace('base', `base${typed}`)))
    second.write(text(`${show(second)}\n\nthere${typed}`))
  }
  expect(textsOf(context)).toEqual(['base and now here\n\nthere here\n\nthere and now'])

  const titles = [open(context, NOTE_TITLE_ENTITY), open(context, NOTE_TITLE_ENTITY)]
  for (const typed of ['', ' more', ' more, and more']) {
    for (const [index, store] of titles.entries()) store.write(text(`${index}${typed}`))
  }
  expect(titles[1]?.getSnapshot().draft).toMatchObject({
    value: text('1 more, and more'),
    alternatives: [text('0 more, and more')],
    conflict: true,
  })
})

test('keeps the text in memory while storage is full', () => {
  const { context, state } = createFakeDrafts()
  const store = open(context)
  store.write(text('one'))
  state.isFull = true
  store.write(text('one two'))
  expect(store.getSnapshot()).toMatchObject({ durable: false, draft: { value: text('one two'), conflict: false } })

  state.isFull = false
  store.retryPersist()
  expect([store.getSnapshot().durable, textsOf(context)]).toEqual([true, ['one two']])
})

test('replays the writes and removals that local storage lost, but not over newer text', async () => {
  const { context, local } = createFakeDrafts()
  const [changed, saved] = [open(context, 'changed'), open(context, 'saved')]
  changed.write(text('old'))
  saved.write(text('saved meanwhile'))
  const onDisk = new Map(local)
  changed.write(text('new'))
  saved.discard()
  open(context, 'ahead').write(text('journalled'))

  for (const [key, stored] of onDisk) local.set(key, stored)
  const aheadKey = 'tessaloom.memo-draft:uid-1:n:ahead'
  const ahead = JSON.parse(local.get(aheadKey) ?? '')
  const ofNextYear = JSON.stringify({ ...ahead, value: text('newest'), storedAt: ahead.storedAt + 365 * 86_400_000 })
  local.set(aheadKey, ofNextYear)
  await context.storage.restore()
  expect(textsOf(context)).toEqual(['new', 'newest'])

  open(context, 'ahead').write(text('typed since the clock is right'))
  local.set(aheadKey, ofNextYear)
  await context.storage.restore()
  expect(textsOf(context)).toEqual(['new', 'typed since the clock is right'])
})

test('keeps memos in the order in which they were written when the clock is set back', () => {
  onTestFinished(() => void vi.useRealTimers())
  const { context } = createFakeDrafts()
  for (const [memoId, day] of Object.entries({ first: 20, second: 19, third: 18 })) {
    vi.setSystemTime(`2030-01-${day}`)
    open(context, memoId).write(text(memoId))
  }
  expect(textsOf(context)).toEqual(['first', 'second', 'third'])
})

test('discards a listed draft only while it is unchanged', () => {
  const { context } = createFakeDrafts()
  const store = open(context)
  const discardAll = (drafts: ReturnType<typeof listNoteDrafts>) =>
    drafts.map((draft) => discardListedDraft(context, draft))
  store.write(text('one'))
  const listed = listNoteDrafts(context, 'n')
  store.write(text('two'))
  expect([discardAll(listed), discardAll(listNoteDrafts(context, 'n'))]).toEqual([[false], [true]])
})

test('finds an unsent note with text however old it is, and prunes the empty ones', () => {
  const { context, local } = createFakeDrafts()
  markNoteUnsent(context, 'n')
  markNoteUnsent(context, 'empty')
  open(context).write(text('typed'))
  expect(findUnsentNote(context)).toBe('n')

  pruneUnsentNotes(context, Date.now() + 8 * 24 * 3_600_000)
  expect([findUnsentNote(context), local.size]).toEqual(['n', 2])
})

test('sees no conflict in its own text when somebody else has sent the draft', () => {
  const { context } = createFakeDrafts()
  const page = open(context)
  page.write(text('one'))
  const sender = open(context)
  sender.confirm(sender.getSnapshot().draft?.revision ?? '', text('one'))

  page.write(text('one two'))
  page.reconcile(text('one'))
  expect(page.getSnapshot().draft).toMatchObject({ value: text('one two'), conflict: false })
})
