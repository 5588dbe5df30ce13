import { expect, test } from 'vitest'
import { createEditorForm } from '../editor/editor-form'
import { allDay } from '../events.fixture'
import { createCardState } from './card-state'

const form = createEditorForm({ day: '2021-03-08' })
const unsaved = { form, initial: form, key: 0, isUnsaved: true }

test('a closed entry waits if its save has failed, also without a title, but not while it is saved once more', () => {
  const cards = createCardState(() => false)
  cards.restoreEditor(unsaved)
  const hold = cards.holdForSave(cards.editor.get() ?? unsaved)
  cards.guardAction()
  expect([cards.editor.get(), cards.waiting.get()]).toEqual([null, []])
  hold.end()
  cards.restoreEditor(unsaved)
  cards.guardAction()
  expect(cards.waiting.get()).toHaveLength(1)
  expect(cards.unsavedCards()).toHaveLength(1)
})

test('what is typed while a todo is being saved is not closed unasked, and is kept in place of the older words', () => {
  const cards = createCardState(() => false)
  cards.restoreEditor(unsaved)
  const sent = { input: { title: 'Van', color: 'sky', schedule: allDay(form.day) }, key: 'k' } as const
  cards.holdForSave({ ...unsaved, key: cards.editor.get()?.key ?? 0, sent })
  cards.changeForm((open) => ({ ...open, title: 'Van for the drums' }))
  cards.guardAction()
  expect(cards.heldAction.get()).not.toBeNull()
  expect(cards.unsavedCards()).toMatchObject([{ form: { title: 'Van for the drums' }, sent }])
})

test('an entry whose save has failed takes no words that are being written elsewhere', () => {
  const cards = createCardState(() => true)
  cards.restoreEditor(unsaved)
  expect(cards.editor.get()).toBeNull()
  for (const card of cards.waiting.get()) cards.openUnsaved(card)
  expect([cards.editor.get(), cards.waiting.get()]).toMatchObject([{ form }, []])
})

test('edits without an answer keep their order when the first fails again, and an open entry comes back open', () => {
  const cards = createCardState(() => false)
  const [first, second] = [1, 2].map((key) => ({ ...unsaved, key, isUnanswered: true }))
  for (const card of [second, first]) if (card) cards.restoreEditor(card)
  expect(cards.waiting.get()).toEqual([first, second])
  cards.restoreEditor(unsaved)
  expect(cards.unsavedCards()).toEqual([cards.editor.get(), first, second])
})
