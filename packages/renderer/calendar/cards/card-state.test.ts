/*
 * Checks where the card state keeps an editor whose save failed: open, waiting or being saved.
 * Each test fixes the answer to whether the user is writing.
 */
import { expect, test } from 'vitest'
import { createEditorForm } from '../editor/editor-form'
import { allDay } from '../events.fixture'
import { createCardState } from './card-state'

const form = createEditorForm({ day: '2021-03-08' })
const unsaved = { form, initial: form, key: 0, isUnsaved: true }

const change = { key: 'k', created: { title: 'Van', color: 'sky', schedule: allDay(form.day) } } as const

test('what is being saved or has failed is kept, in this order, and a closed entry waits if its save has failed', () => {
  const cards = createCardState(() => false)
  cards.restoreEditor(unsaved)
  const hold = cards.holdForSave(unsaved, change)
  // The card is already marked as unsaved, so no question is held: it moves straight to `waiting`.
  cards.guardAction()
  expect([cards.editor.get(), cards.waiting.get()]).toMatchObject([null, [{ form }]])
  expect(cards.unsavedCards()).toMatchObject([{ change }, { form }])
  hold.onLost()
  expect(cards.saving.get()).toMatchObject([{ isUnanswered: true }])
  // Ending the hold drops only the saving copy.
  hold.end()
  expect(cards.unsavedCards()).toEqual(cards.waiting.get())
})

test('an entry whose save has failed takes no words that are being written elsewhere', () => {
  const cards = createCardState(() => true)
  cards.restoreEditor(unsaved)
  expect(cards.editor.get()).toBeNull()
  // `openUnsaved` does not ask whether the user is writing, so the card opens despite the `true`
  // above.
  for (const card of cards.waiting.get()) cards.openUnsaved(card)
  expect([cards.editor.get(), cards.waiting.get()]).toMatchObject([{ form }, []])
})
