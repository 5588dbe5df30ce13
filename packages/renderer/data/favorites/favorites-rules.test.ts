/*
 * Tests the favorites rules without a backend or a rendered component: the overlay, the check of a
 * batch answer, the stored document with its migration, and the rows made from the items. The
 * fixture builds the items, queues and storage. Its mutation ids restart at m0 for each queue,
 * which the batch and migration tests rely on.
 */
import { QueryClient } from '@tanstack/react-query'
import { describe, expect, test } from 'vitest'
import { noteKeys } from '../notes/note-keys'
import { type FavoriteContext, resolveFavoriteEntries } from './favorite-entries'
import { createMemoryStorage, item, note, queue, set } from './favorites.fixture'
import { validateFavoritesBatchResult } from './favorites-batch-result'
import {
  EMPTY_DOCUMENT,
  type FavoriteMutation,
  type FavoritesDocument,
  favoritesStorageKey,
  migrateFavoritesDocument,
  parseFavoritesDocument,
} from './favorites-document'
import { projectFavoritesOverlay } from './favorites-overlay'
import { findLiveNotes } from './live-targets'

/**
 * Ids may repeat or name no favorite, which lets a case show how the overlay filters them.
 */
const order = (mode: 'replace' | 'initialize', ...ids: string[]): FavoriteMutation => ({
  op: 'order',
  mode,
  items: ids.map(note),
})
/**
 * Without positions `favAt` decides, so a with 1 comes before b with 2.
 */
const unordered = [item('a'), item('b', { favAt: 2 })]
/**
 * The positions contradict the array order, so b has to be shown before a.
 */
const ordered = [item('a', { sortOrder: 1 }), item('b', { sortOrder: 0 })]

// In each `shown` text an entry is the target id and its position. Removing c takes back the
// pending addition, and the second addition of c finds it present and leaves one entry. The late
// first order changes nothing because the cache already has positions, while the partial
// replacement takes b's position away.
test.each([
  {
    name: 'adding and removing',
    cache: unordered,
    pending: [set('c', true), set('c', false), set('a', false)],
    shown: 'b:null',
  },
  { name: 'adding twice', cache: ordered, pending: [set('c', true), set('c', true)], shown: 'b:0 a:1 c:null' },
  { name: 'a first order', cache: unordered, pending: [order('initialize', 'x', 'b', 'b', 'a')], shown: 'b:0 a:1' },
  { name: 'a late first order', cache: ordered, pending: [order('initialize', 'a', 'b')], shown: 'b:0 a:1' },
  { name: 'a partial order', cache: ordered, pending: [order('replace', 'a')], shown: 'a:0 b:null' },
])('the overlay after $name', ({ cache, pending, shown }) => {
  const overlay = projectFavoritesOverlay(cache, queue(...pending))
  expect(overlay.map(({ targetId, sortOrder }) => `${targetId}:${sortOrder}`).join(' ')).toBe(shown)
})

describe('a batch answer', () => {
  // Matches the first entry of `queue`, whose ids count up from m0.
  const first = { index: 0, mutationId: 'm0', result: 'applied' }
  const second = { index: 1, mutationId: 'm1', result: 'rejected' }
  // The first four cases stop at the results, so their snapshot can be empty. The last three need
  // two results that pass, or the snapshot would not be looked at.
  test.each([
    ['results-count-mismatch', [first], []],
    ['result-index-mismatch', [second, first], []],
    ['mutation-id-mismatch', [first, { ...second, mutationId: 'other' }], []],
    ['invalid-outcome-status', [first, { ...second, result: 'maybe' }], []],
    ['invalid-snapshot-item', [first, second], [{ ...item('a'), sortOrder: undefined }]],
    ['invalid-snapshot-item', [first, second], [item('a', { state: 'unresolved' })]],
    ['duplicate-snapshot-target', [first, second], [item('a'), item('a')]],
  ])('is refused with %s', (reasonCode, results, items) => {
    const sent = queue(set('a', true), set('b', true))
    expect(validateFavoritesBatchResult({ results, items }, sent)).toEqual({ ok: false, reasonCode })
  })
})

describe('the stored document', () => {
  test('loses only its damaged and repeated entries', () => {
    const [entry] = queue(set('a', true))
    const reorder = { mutationId: 'm1', createdAt: 1, mutation: order('replace', 'a') }
    // The 7 and the blank id are dropped from the order while note a stays, so this must parse to
    // the same value as `reorder`.
    const damagedReorder = { ...reorder, mutation: { ...reorder.mutation, items: [7, note('a'), note(' ')] } }
    const text = JSON.stringify({
      ...EMPTY_DOCUMENT,
      cache: [null, { ...item('a'), sortOrder: -1, emoji: undefined }, { ...item('b'), targetType: 'song' }],
      pending: [entry, { ...entry, mutation: set('b', true) }, { mutationId: 'm9' }, damagedReorder],
    })
    // Item a comes back with null for the negative position and the missing emoji; null and the
    // "song" target disappear. In the queue the second m0 and the entry without a mutation go.
    expect(parseFavoritesDocument(text)).toEqual({ ...EMPTY_DOCUMENT, cache: [item('a')], pending: [entry, reorder] })
    // Missing text, broken JSON and an unknown version each make the whole document null.
    expect([null, '{', JSON.stringify({ ...EMPTY_DOCUMENT, version: 2 })].map(parseFavoritesDocument)).toEqual([
      null,
      null,
      null,
    ])
  })

  // Its time of 9 is later than the 0 of the target below, so its cache should win the merge.
  const source: FavoritesDocument = {
    ...EMPTY_DOCUMENT,
    cache: [item('new')],
    pending: queue(set('a', true), set('b', true)),
    updatedAt: 9,
  }

  test('is merged into that of the account', () => {
    const storage = createMemoryStorage()
    // The queue repeats m0 of the source, so the merged queue must hold m0 and m1 once each.
    const target = { ...EMPTY_DOCUMENT, cache: [item('old')], pending: queue(set('a', true)), orderInitialized: true }
    storage.write(favoritesStorageKey('digest'), JSON.stringify(source))
    storage.write(favoritesStorageKey('uid-1'), JSON.stringify(target))
    migrateFavoritesDocument('digest', 'uid-1', storage)
    // A single remaining text also proves that the source's key was removed after the merge.
    expect([...storage.texts.values()].map(parseFavoritesDocument)).toEqual([{ ...source, orderInitialized: true }])
  })

  // The first owner trims to the source's own key; the second is a different owner whose document
  // cannot be written.
  test.each([
    { name: 'onto its own key', owner: ' digest ', isFull: false },
    { name: 'while the storage is full', owner: 'uid-1', isFull: true },
  ])('survives a migration $name', ({ owner, isFull }) => {
    const storage = createMemoryStorage()
    storage.write(favoritesStorageKey('digest'), JSON.stringify(source))
    // Removal still works when the storage is full, so a migration that removed the source after a
    // failed write would be noticed.
    const write = (key: string, text: string | null) => (text === null || !isFull) && storage.write(key, text)
    migrateFavoritesDocument('digest', owner, { ...storage, write })
    expect(parseFavoritesDocument(storage.read(favoritesStorageKey('digest')))).toEqual(source)
  })
})

describe('the rows', () => {
  // The live data disagrees with the saved items on purpose, to show which side wins for titles,
  // emoji and state.
  const context: FavoriteContext = {
    topicsById: new Map([
      ['smart', { id: 'smart', name: 'Ideas', type: 'smart', emoji: ' ', isPinned: false, tags: [] }],
    ]),
    tags: ['House'],
    notesById: new Map([
      ['renamed', { title: '', content: 'First words' }],
      ['spoken', { title: '', content: 'Hello', audioDuration: 60 }],
      ['trashed', { title: 'Gone', isTrashed: true }],
      ['asked', { title: 'Question', type: 'askAI' }],
    ]),
    chatsById: new Map([['about-note', { title: 'Aside', belongsToNote: true }]]),
    showTopics: true,
  }
  // Each item stands for one case: "unloaded" has no live note and falls back to its saved title,
  // "unknown" has neither a confirmed id nor a title, and "#house" has to find the tag "House"
  // despite the sign and the case.
  const items = [
    ...['renamed', 'spoken', 'trashed', 'asked', 'unloaded'].map((id) => item(id)),
    item('untitled', { title: '' }),
    item('unknown', { id: null, state: 'unresolved', title: null }),
    item('archived', { state: 'archived' }),
    item('about-note', { targetType: 'chat' }),
    item('smart', { targetType: 'folder', emoji: '💡' }),
    item('#house', { targetType: 'tag', state: 'trashed' }),
  ]
  const rowsOf = (changes: Partial<FavoriteContext>, all = items) =>
    resolveFavoriteEntries(all, { ...context, ...changes }).map(
      ({ kind, title, emoji }) => `${kind} ${title}${emoji ?? ''}`,
    )

  test('prefer what the page knows, and leave out what cannot be opened', () => {
    // The topic appears without an emoji although the favorite has one, because the live topic's
    // blank value takes precedence. The trashed and archived notes, the askAI note, the unresolved
    // item and the chat about a note are left out; the tag stays in spite of its trashed state.
    expect(rowsOf({})).toEqual([
      'note First words',
      'note Recording, 1 min',
      'note unloaded',
      'note Untitled note',
      'topic Ideas',
      'tag House',
    ])
    expect(rowsOf({ showTopics: false })).not.toContain('topic Ideas')
  })

  test('do not keep a trashed note because an outdated list still has it', async () => {
    const client = new QueryClient()
    const records = [{ id: 'a', title: 'Live', isArchived: false, isTrashed: false }]
    client.setQueryData(noteKeys.list({ page: 1 }, 'token'), { pages: [{ records }] })
    // A function, so that each call reads the query cache again and sees the invalidation.
    const rows = () =>
      rowsOf({ notesById: findLiveNotes(client, 'token', new Set(['a'])) }, [item('a', { state: 'trashed' })])
    expect(rows()).toEqual(['note Live'])
    // Nothing observes the query, so this marks it outdated without fetching. Its title still
    // counts, but its `isTrashed: false` no longer overrides the item's trashed state.
    await client.invalidateQueries()
    expect(rows()).toEqual([])
  })
})
