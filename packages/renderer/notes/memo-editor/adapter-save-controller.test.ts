import { expect, test } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { EMPTY_VALUE } from '../drafts/note-draft'
import { createAdapterSaveController } from './adapter-save-controller'

test('saves each text under the version captured for it, also when typing goes on during a save', async () => {
  const saved: string[] = []
  const disk = createDeferred()
  let version = 0
  const controller = createAdapterSaveController({
    memoId: 'm',
    serverValue: EMPTY_VALUE,
    isNew: true,
    adapter: {
      drafts: { capture: () => ({ version: ++version, color: null }), release() {} },
      async save(memoId, content, captured) {
        saved.push(`${captured.version} ${content}`)
        await disk.promise
        return memoId
      },
    },
  })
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
