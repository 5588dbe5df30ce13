import { expect, test, vi } from 'vitest'
import { buildDraftNote } from '#renderer/data/drafts/build-draft-note'
import { createFakeRequests, filesNamed, NO_LIMITS } from './fake-requests.fixture'
import { createNoteUploadQueue } from './note-upload-queue'

function setUp({ attached = 0, isSignedIn = true } = {}) {
  const backend = createFakeRequests()
  const note = buildDraftNote({ title: '', source: 'test', createdAt: '' })
  const images = Array.from({ length: attached }, (_, index) => ({
    id: `${index}`,
    url: '',
    createdAt: '',
    deleteHandle: null,
  }))
  const onLimitReached = vi.fn()
  const queue = createNoteUploadQueue({
    isSignedIn,
    onLimitReached,
    loadRequests: backend.loadRequests,
    getLimits: () => NO_LIMITS,
    getPersistedNote: () => ({ ...note, attachments: { ...note.attachments, images } }),
  })
  const items = () => queue.items.get().get('n') ?? []
  return {
    ...backend,
    queue,
    onLimitReached,
    firstId: () => items()[0]?.id ?? '',
    states: () => items().map(({ file, status }) => `${file.name} ${status}`),
    reached: (name: string) => vi.waitFor(() => expect(backend.log).toContain(name)),
  }
}

test('runs one file at a time up to the limit, also past a failed refresh', async () => {
  const { queue, log, fail, states, onLimitReached } = setUp({ attached: 98 })
  fail('refresh')
  queue.submit('n', filesNamed('a', 'clip.mp4', 'b', 'c'))
  queue.submit('n', filesNamed('d'))
  expect(await queue.wait('n')).toBe(false)
  expect(log).toEqual(['upload a', 'attach a', 'refresh', 'upload b', 'attach b', 'refresh'])
  expect(states()).toEqual(['clip.mp4 failed', 'c failed'])
  expect(onLimitReached).toHaveBeenCalledOnce()
})

test('the place of a damaged file goes to the next one that had none', async () => {
  const { queue, refuse, states, log } = setUp({ attached: 98 })
  refuse('upload a')
  queue.submit('n', filesNamed('a', 'b', 'c', 'd'))
  await queue.wait('n')
  expect(log.filter((name) => name.startsWith('attach'))).toEqual(['attach b', 'attach c'])
  expect(states()).toEqual(['a failed', 'd failed'])
})

test.each([
  ['upload a', ['upload a', 'upload a', 'attach a', 'refresh']],
  ['attach a', ['upload a', 'attach a', 'attach a', 'refresh']],
])('a retry after a failed "%s" resumes at that step', async (step, expected) => {
  const { queue, log, fail, firstId } = setUp()
  fail(step)
  queue.submit('n', filesNamed('a'))
  await queue.wait('n')
  queue.retry('n', firstId())
  expect([await queue.wait('n'), log]).toEqual([true, expected])
})

test('removing the running upload starts the next, and other notes never waited for it', async () => {
  const { queue, log, stall, firstId } = setUp()
  stall('upload a')
  queue.submit('n', filesNamed('a', 'b'))
  queue.submit('other', filesNamed('c'))
  expect(await queue.wait('other')).toBe(true)
  queue.remove('n', firstId())
  expect(await queue.wait('n')).toBe(true)
  expect(log.filter((name) => name.startsWith('attach'))).toEqual(['attach c', 'attach b'])
})

test('the files of a paused note stay queued and do not count as finished', async () => {
  const { queue, stall, states, reached } = setUp()
  stall('upload a')
  queue.submit('n', filesNamed('a', 'b'))
  await reached('upload a')
  await queue.pause('n')
  expect([await queue.wait('n'), states()]).toEqual([false, ['a queued', 'b queued']])
  queue.resume('n')
  expect([await queue.wait('n'), states()]).toEqual([true, []])
})

test('an attach that the backend took while it was aborted counts', async () => {
  const { queue, scripts, states, reached } = setUp()
  scripts.set('attach a', (signal) => new Promise((resolve) => signal.addEventListener('abort', resolve)))
  queue.submit('n', filesNamed('a', 'b'))
  await reached('attach a')
  await queue.pause('n')
  expect(states()).toEqual(['b queued'])
})

test('what a closed queue had not attached goes on in the next one', async () => {
  const first = setUp()
  first.fail('attach a')
  first.stall('upload b')
  first.queue.submit('n', filesNamed('a', 'b', 'clip.mp4'))
  await first.reached('upload b')
  const next = setUp()
  next.queue.takeOver(first.queue.close())
  expect([await next.queue.wait('n'), first.states(), next.log]).toEqual([
    true,
    [],
    ['attach a', 'refresh', 'upload b', 'attach b', 'refresh'],
  ])
})

test('nothing is sent without a sign-in', async () => {
  const { queue, log } = setUp({ isSignedIn: false })
  queue.submit('n', filesNamed('a'))
  expect([await queue.wait('n'), log]).toEqual([false, []])
})
