import { expect, test, vi } from 'vitest'
import { createThumbnailLoader } from './thumbnail-loader'

function setUp() {
  const renders: { url: string; signal: AbortSignal; finish(dataUrl: string): void }[] = []
  const loader = createThumbnailLoader({
    maxConcurrent: 1,
    render: (url, signal) => new Promise((finish) => renders.push({ url, signal, finish })),
  })
  function load(url: string) {
    const controller = new AbortController()
    return { result: loader.load(url, controller.signal).catch(() => 'failed'), cancel: () => controller.abort() }
  }
  const rendered = (...urls: string[]) => vi.waitFor(() => expect(renders.map(({ url }) => url)).toEqual(urls))
  return { renders, load, rendered }
}

test('covers of one file share a job, which outlives one of them and serves a renewed URL', async () => {
  const { renders, load, rendered } = setUp()
  const [leaving, staying] = [load('/get?id=1&signature=a'), load('/get?id=1&signature=b')]
  await rendered('/get?id=1&signature=a')
  leaving.cancel()
  await leaving.result
  renders[0]?.finish('picture')
  expect([await staying.result, await load('/get?id=1&signature=c').result]).toEqual(['picture', 'picture'])
  load('/get?id=2&signature=a')
  await rendered('/get?id=1&signature=a', '/get?id=2&signature=a')
})

test('a cancelled job gives up its slot or its place in the line', async () => {
  const { renders, load, rendered } = setUp()
  const [running, waiting] = ['/a', '/b', '/c', '/d'].map(load)
  await rendered('/a')
  waiting?.cancel()
  await waiting?.result
  running?.cancel()
  await rendered('/a', '/c')
  expect(renders[0]?.signal.aborted).toBe(true)
})
