import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { resolveAccountFileUrl } from './account-file-urls'
import { contentOf, fetchWithUrlRefresh } from './use-file-content'
import { toThumbnailUrl } from './use-image-url-retry'

let token: string
let requests: string[][]
let lifetimeMinutes: number

beforeEach(() => {
  token = crypto.randomUUID()
  requests = []
  lifetimeMinutes = 10
  vi.stubGlobal('navigator', { userAgent: '', onLine: true })
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { fileIds }: { fileIds: string[] } = JSON.parse(body)
    const version = requests.push(fileIds)
    const list = fileIds
      .filter((fileId) => fileId !== 'gone')
      .map((fileId) => ({ fileId, url: `${fileId}@${version}` }))
    return Response.json({ code: 0, data: { list, expireTime: Date.now() / 1000 + lifetimeMinutes * 60 } })
  })
})

test('250 ids asked for at once share three requests', async () => {
  const ids = Array.from({ length: 250 }, (_, index) => `f${index}`)
  const urls = await Promise.all([...ids, 'f0'].map((id) => resolveAccountFileUrl(token, id)))
  expect(requests.map((batch) => batch.length)).toEqual([100, 100, 50])
  expect(urls.slice(-2)).toEqual(['f249@3', 'f0@1'])
})

test.each([
  [10, 'a@1'],
  [4, 'a@2'],
])('a URL with %i minutes left is followed by %s', async (minutes, second) => {
  lifetimeMinutes = minutes
  await resolveAccountFileUrl(token, 'a')
  expect(await resolveAccountFileUrl(token, 'a')).toBe(second)
})

test('another account does not get the cached URL', async () => {
  await resolveAccountFileUrl(token, 'a')
  expect(await resolveAccountFileUrl(`${token}2`, 'a')).toBe('a@2')
})

test('forced refreshes wait for the request under way and then share a new one', async () => {
  const calls = [false, true, true].map((force) => resolveAccountFileUrl(token, 'a', undefined, force))
  expect(await Promise.all(calls)).toEqual(['a@1', 'a@2', 'a@2'])
})

test('an abort or a missing file fails only its own caller', async () => {
  const controller = new AbortController()
  const calls = [
    resolveAccountFileUrl(token, 'a', controller.signal),
    resolveAccountFileUrl(token, 'a'),
    resolveAccountFileUrl(token, 'gone'),
  ]
  controller.abort('left')
  expect(await Promise.allSettled(calls)).toMatchObject([
    { reason: 'left' },
    { value: 'a@1' },
    { reason: { message: 'Image address unavailable' } },
  ])
})

test('a refused file is fetched once more with a fresh URL', async () => {
  const fetched: string[] = []
  vi.stubGlobal('fetch', async (url: string) => fetched.push(url) && new Response('', { status: 403 }))
  const response = await fetchWithUrlRefresh('old', new AbortController().signal, async () => 'fresh')
  expect([response.status, fetched]).toEqual([403, ['old', 'fresh']])
})

test('a slow file arrives, and one that stops in the middle fails', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>()
  const [sender, receiver] = [writable.getWriter(), contentOf(new Response(readable)).getReader()]
  for (const byte of [1, 2, 3]) {
    void sender.write(Uint8Array.of(byte))
    expect((await receiver.read()).value).toEqual(Uint8Array.of(byte))
    await vi.advanceTimersByTimeAsync(20_000)
  }
  const rest = expect(receiver.read()).rejects.toThrow('broken off')
  await vi.advanceTimersByTimeAsync(10_000)
  await rest
})

test.each([
  [' HTTPS://a/b?c ', 'HTTPS://a/b?c&imageMogr2/thumbnail/!540x540r/quality/75'],
  ['https://a/b?imageMogr2/x', 'https://a/b?imageMogr2/x'],
  ['blob:https://a/b', 'blob:https://a/b'],
])('the thumbnail of %j', (url, thumbnail) => {
  expect(toThumbnailUrl(url)).toBe(thumbnail)
})
