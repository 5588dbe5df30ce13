import { InfiniteQueryObserver, QueryClient } from '@tanstack/react-query'
import { expect, test } from 'vitest'
import { noteRecordSchema } from '#shared/backend-api/notes'
import { createPageReader, setShownPages } from './note-list-window'
import { noteListInfiniteQuery } from './note-queries'

const PAGE_SIZE = 4

/** A list of 30 pages, all of them loaded. Tests change `ids`, the backend's notes. */
async function loadList() {
  const client = new QueryClient()
  const ids = Array.from({ length: 30 * PAGE_SIZE }, (_, index) => `n${index}`)
  const asked: number[] = []
  const options = noteListInfiniteQuery({}, 'ida')
  const readPage = createPageReader(options.queryKey)
  const observer = new InfiniteQueryObserver(client, {
    ...options,
    queryFn: ({ pageParam: page }) =>
      readPage(client, page, async () => {
        asked.push(page)
        const records = ids.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map((id) => noteRecordSchema.parse({ id }))
        return { records, current: page, pages: Math.ceil(ids.length / PAGE_SIZE) }
      }),
  })
  while ((await observer.fetchNextPage()).hasNextPage);

  async function refreshAt(page: number) {
    asked.length = 0
    setShownPages(client, options.queryKey, [page])
    const pages = (await observer.refetch()).data?.pages ?? []
    const listed = [...new Set(pages.flatMap(({ records }) => records.map(({ id }) => id)))]
    return { asked, listed, current: pages.filter(({ isOutdated }) => !isOutdated).map(({ current }) => current) }
  }
  return { ids, refreshAt }
}

test('a refresh reads the first page and those around the screen, and marks the others', async () => {
  const { refreshAt } = await loadList()
  const pages = [1, 18, 19, 20, 21, 22]
  expect(await refreshAt(20)).toMatchObject({ asked: pages, current: pages })
})

test.for<[string, (ids: string[]) => unknown]>([
  ['a new note', (ids) => ids.unshift('new')],
  ['a deleted note', (ids) => ids.splice(1, 1)],
  ['a note that moved to the top', (ids) => ids.unshift(...ids.splice(77, 1))],
])('no note is lost between read and unread pages after %s', async ([, change]) => {
  const { ids, refreshAt } = await loadList()
  change(ids)
  for (const page of [20, 17, 14, 11, 8, 5, 2, 5, 8]) expect((await refreshAt(page)).listed).toEqual(ids)
})

test('pages beyond the end of a list that has shrunk are dropped', async () => {
  const { ids, refreshAt } = await loadList()
  ids.length = 10 * PAGE_SIZE
  expect((await refreshAt(25)).listed).toEqual(ids)
})
