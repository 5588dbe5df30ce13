import { expect, onTestFinished, test, vi } from 'vitest'
import { EMPTY_VALUE } from '#renderer/data/drafts/note-draft'
import { createDeferred } from '#shared/async/deferred'
import { createAdapterSaveController } from './adapter-save-controller'

function setUp(disk: Promise<void>) {
  const saved: string[] = []
  let version = 0
  const controller = createAdapterSaveController({
    memoId: 'm',
    serverValue: EMPTY_VALUE,
    isNew: true,
    adapter: {
      drafts: { capture: () => ({ version: ++version, color: null }), release() {} },
      async save(memoId, content, captured) {
        saved.push(`${captured.version} ${content}`)
        await disk
        return memoId
      },
    },
  })
  return { controller, saved }
}

test('saves each text under the version captured for it, also when typing goes on during a save', async () => {
  const disk = createDeferred()
  const { controller, saved } = setUp(disk.promise)
  controller.edit(() => ' ')
  await controller.flush()
  controller.edit(() => 'one')
  const flushed = controller.flush()
  controller.edit(() => 'one two')
  controller.acceptServerValue({ content: 'one', color: null })
  disk.resolve()

  expect([await flushed, saved]).toEqual([true, ['2 one', '3 one two']])
  expect(controller.getSnapshot()).toMatchObject({ value: { content: 'one two' }, textVersion: 0, holdsWork: false })
})

test('saves while somebody types without a pause', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { controller, saved } = setUp(Promise.resolve())
  let text = ''
  for (let key = 0; key < 20; key += 1) {
    text += 'a'
    controller.edit(() => text)
    await vi.advanceTimersByTimeAsync(50)
  }
  expect(saved.length).toBeGreaterThan(1)
})
