import { QueryClient } from '@tanstack/react-query'
import { afterEach, expect, test, vi } from 'vitest'
import { pendingChangesOf } from '#renderer/foundation/changes/pending-changes'
import { createCardState } from '../cards/card-state'
import { createEditorForm } from '../editor/editor-form'
import { allDay, event, MONDAY } from '../events.fixture'
import { calendarQueryKeys, groupedTodosQuery } from './calendar-queries'
import { createSentEntries } from './sent-entries'

const TOKEN = 'token'

afterEach(() => {
  vi.unstubAllGlobals()
})

const draftOf = (title: string) => ({ title, color: 'sky', schedule: allDay(MONDAY) }) as const

function setUp(data: object) {
  vi.stubGlobal('navigator', { userAgent: '' })
  vi.stubGlobal('fetch', async () => Response.json({ code: 0, data }))
  const client = new QueryClient()
  const cards = createCardState(() => false)
  const removed: string[] = []
  const remove = async ({ id }: { id: string }) => void removed.push(id)
  const removeDouble = async (id: string) => void removed.push(id)
  return {
    client,
    cards,
    removed,
    entries: createSentEntries(client, TOKEN, cards, { remove } as never, { removeDouble }),
  }
}

test.each([
  ['removes what was sent before a new event was changed', [], ['fair']],
  ['leaves an event that the page had not seen', undefined, []],
])('%s', async (_, cached, expected) => {
  const stored = { eventId: 'fair', title: 'Fair', allDay: true, startDate: MONDAY, endDate: MONDAY }
  const { client, removed, entries } = setUp({ days: [{ date: MONDAY, events: [stored] }] })
  client.setQueryData(calendarQueryKeys.days({ from: MONDAY, to: '2024-05-13' }, TOKEN), cached)
  expect(await entries.settle(entries.add([], draftOf('Fair')), draftOf('Feast'))).toBe(false)
  expect(removed).toEqual(expected)
  expect(await entries.settle(entries.add([], draftOf('Fair')), draftOf('Fair'))).toBe(true)
})

test('an event that the user finds on the page and changes there is not made again', async () => {
  const { client, cards, entries } = setUp({ days: [] })
  const week = calendarQueryKeys.days({ from: MONDAY, to: '2024-05-13' }, TOKEN)
  client.setQueryData(week, [])
  const sent = entries.add([], draftOf('Fair'))
  const form = createEditorForm({ day: MONDAY })
  cards.waiting.set([{ form, initial: form, key: 1, sent }])
  client.setQueryData(week, [{ date: MONDAY, events: [event('fair', allDay(MONDAY), { title: 'Fair' })], notes: [] }])
  expect(await entries.settle(sent, draftOf('Fair'))).toBe(false)
  await pendingChangesOf(client).run({ queryKey: week, send: async () => {} })
  expect(await entries.settle(sent, draftOf('Fair'))).toBe(true)
})

test('a todo that was stored without an answer is replaced by its new text, also when it becomes an event', async () => {
  const { client, removed, entries } = setUp({ inbox: [{ todoId: 'old', content: 'Pack', type: 1 }] })
  client.setQueryData(groupedTodosQuery(TOKEN).queryKey, { inbox: [], groups: [] })
  const form = { ...createEditorForm({ day: MONDAY }), kind: 'todo', title: 'Pack' } as const
  const todo = { ...entries.fromForm(form), schedule: { day: null, timeMin: null } } as never
  const sent = entries.add([], todo)
  expect(await entries.settle(sent, todo)).toBe(true)
  expect(removed).toEqual([])
  expect(await entries.settle(sent, draftOf('Pack'))).toBe(false)
  expect(removed).toEqual(['old'])
})
