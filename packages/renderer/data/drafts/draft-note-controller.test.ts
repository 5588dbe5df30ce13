import { expect, test } from 'vitest'
import { createDeferred, type Deferred } from '#shared/async/deferred'
import { createDraftNoteController, DraftNoteRemovedError } from './draft-note-controller'

function setUp() {
  const events: string[] = []
  const creates: Deferred<string>[] = []
  const controller = createDraftNoteController({
    draftId: 'n',
    createNote() {
      const create = createDeferred<string>()
      creates.push(create)
      return create.promise
    },
    onPersisted: () => events.push('persisted'),
    onCreated: () => events.push('created'),
    onMismatch: () => events.push('mismatch'),
  })
  const remove = () => controller.remove(async (persistence) => void events.push(`remove ${persistence}`))
  return { controller, creates, events, remove }
}

test('creates once for all callers, and again after a failure', async () => {
  const { controller, creates } = setUp()
  const failing = controller.ensureNoteId()
  creates[0]?.reject(new Error('offline'))
  await expect(failing).rejects.toThrow('offline')

  const both = Promise.all([controller.ensureNoteId(), controller.ensureNoteId()])
  creates[1]?.resolve('n')
  expect((await both).map(({ didCreate }) => didCreate)).toEqual([true, false])
  expect(creates).toHaveLength(2)
})

test.each([
  { create: 'not sent', events: ['remove local'] },
  { create: 'succeeding', events: ['persisted', 'remove persisted'] },
  { create: 'failing', events: ['remove unconfirmed'] },
])('removes a note whose create is $create, and refuses later writes', async ({ create, events: expected }) => {
  const { controller, creates, events, remove } = setUp()
  if (create !== 'not sent') controller.ensureNoteId().catch(() => {})
  const removal = remove()
  const write = expect(controller.write(async () => events.push('write'))).rejects.toThrow(DraftNoteRemovedError)
  if (create === 'failing') creates[0]?.reject(new Error('offline'))
  else creates[0]?.resolve('n')

  await Promise.all([removal, write])
  expect(events).toEqual(expected)
})

test('goes on as a created note when its removal fails', async () => {
  const { controller, creates, events } = setUp()
  void controller.ensureNoteId()
  const removal = controller.remove(() => Promise.reject(new Error('offline')))
  const write = controller.write(async () => events.push('write'))
  creates[0]?.resolve('n')

  await expect(removal).rejects.toThrow('offline')
  await write
  expect(events).toEqual(['persisted', 'created', 'write'])
})

test('stops for good when the backend returns another id', async () => {
  const { controller, creates, events, remove } = setUp()
  const creating = controller.ensureNoteId()
  creates[0]?.resolve('other')
  for (const attempt of [() => creating, controller.ensureNoteId, remove])
    await expect(attempt()).rejects.toThrow('another id')
  expect(events).toEqual(['mismatch'])
})
