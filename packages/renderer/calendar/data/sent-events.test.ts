import { QueryClient } from '@tanstack/react-query'
import { afterEach, expect, test, vi } from 'vitest'
import { allDay, MONDAY } from '../events.fixture'
import { calendarQueryKeys } from './calendar-queries'
import { createSentEvents } from './sent-events'

afterEach(() => {
  vi.unstubAllGlobals()
})

const draftOf = (title: string) => ({ title, color: 'sky', schedule: allDay(MONDAY) }) as const

test.each([
  ['removes what was sent before a new event was changed', [], ['fair']],
  ['leaves an event that the page had not seen', undefined, []],
])('%s', async (_, cached, expected) => {
  const stored = { eventId: 'fair', title: 'Fair', allDay: true, startDate: MONDAY, endDate: MONDAY }
  vi.stubGlobal('navigator', { userAgent: '' })
  vi.stubGlobal('fetch', async () => Response.json({ code: 0, data: { days: [{ date: MONDAY, events: [stored] }] } }))
  const client = new QueryClient()
  client.setQueryData(calendarQueryKeys.days({ from: MONDAY, to: '2024-05-13' }, 'token'), cached)
  const removed: string[] = []
  const remove = async ({ id }: { id: string }) => void removed.push(id)
  const events = createSentEvents(client, 'token', { remove } as never)
  expect(await events.settle(events.add([], draftOf('Fair')), draftOf('Feast'))).toBe(false)
  expect(removed).toEqual(expected)
  expect(await events.settle(events.add([], draftOf('Fair')), draftOf('Fair'))).toBe(true)
})
