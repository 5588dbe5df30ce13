import { InfiniteQueryObserver, QueryClient } from '@tanstack/react-query'
import { expect, onTestFinished, test, vi } from 'vitest'
import { noteRecordSchema } from '#shared/backend-api/notes'
import { applyNotesTrashed, type NoteListPage, refreshNoteLists } from './note-list-cache'
import { type NoteListParams, noteListInfiniteQuery } from './note-queries'

const settle = () => new Promise((resolve) => setTimeout(resolve))

/** A list on screen whose requests wait for `answer`. */
function showList(client: QueryClient, params: NoteListParams, token = 'ida') {
  const requests: { page: number; resolve(page: NoteListPage): void }[] = []
  const observer = new InfiniteQueryObserver(client, {
    ...noteListInfiniteQuery(params, token),
    queryFn: ({ pageParam }) => new Promise<NoteListPage>((resolve) => requests.push({ page: pageParam, resolve })),
  })
  onTestFinished(observer.subscribe(vi.fn()))
  return {
    observer,
    asked: () => requests.map(({ page }) => page),
    shown: () => observer.getCurrentResult().data?.pages.flatMap(({ records }) => records.map(({ id }) => id)),
    async answer(ids: string[], request = requests.at(-1)) {
      await settle()
      request?.resolve({ current: request.page, pages: 2, records: ids.map((id) => noteRecordSchema.parse({ id })) })
      await settle()
    },
    requests,
  }
}

test('a burst of refreshes costs one more refetch, and none for another account', async () => {
  const client = new QueryClient()
  const [own, foreign] = [showList(client, {}), showList(client, {}, 'bob')]
  await Promise.all([own.answer(['a']), foreign.answer(['z'])])
  for (const _ of [1, 2, 3, 4]) refreshNoteLists(client, 'ida')
  expect(own.asked()).toEqual([1, 1])
  await own.answer(['b'])
  await own.answer(['c'])
  expect([own.asked(), own.shown(), foreign.asked()]).toEqual([[1, 1, 1], ['c'], [1]])
})

test('a refresh waits for the next page instead of cancelling or joining it', async () => {
  const client = new QueryClient()
  const list = showList(client, {})
  await list.answer(['a'])
  void list.observer.fetchNextPage()
  refreshNoteLists(client, 'ida')
  await list.answer(['b'])
  expect([list.shown(), list.asked()]).toEqual([
    ['a', 'b'],
    [1, 2, 1],
  ])
})

test('a trashed note leaves its lists at once, and an older answer does not bring it back', async () => {
  const client = new QueryClient()
  const [list, trash] = [showList(client, {}), showList(client, { deleted: true })]
  await Promise.all([list.answer(['a', 'b']), trash.answer(['a'])])
  refreshNoteLists(client, 'ida')
  const older = list.requests.at(-1)
  applyNotesTrashed(client, 'ida', ['a'], true)
  await list.answer(['a', 'b'], older)
  expect([list.shown(), trash.shown(), list.asked()]).toEqual([['b'], ['a'], [1, 1, 1]])
})
