import { expect, test } from 'vitest'
import type { Account } from '../account/account-store'
import { createStoredNote } from '../notes/stored-note'
import { searchMaterial } from './material'

/** In Berlin, the Sunday on which summer time begins lasts from 23:00 to 22:00. */
const NOTES = ['2026-03-28T22:59:59Z', '2026-03-28T23:00:00Z', '2026-03-29T21:59:59Z', '2026-03-29T22:00:00Z']
const [SATURDAY_NIGHT, SUNDAY_MORNING, SUNDAY_NIGHT, MONDAY_MORNING] = NOTES

test.each([
  [{ from: '2026-03-29', to: '2026-03-29' }, [SUNDAY_NIGHT, SUNDAY_MORNING]],
  [{ from: '2026-03-29' }, [MONDAY_MORNING, SUNDAY_NIGHT, SUNDAY_MORNING]],
  [{ to: '2026-03-29' }, [SUNDAY_NIGHT, SUNDAY_MORNING, SATURDAY_NIGHT]],
])('the notes of %o are those that were written on these days where the user is', async (query, found) => {
  const notes = NOTES.map((title) => ({ ...createStoredNote(title, 'desktop', Date.parse(title)), title }))
  const account = { data: { notes, contacts: [], user: { name: 'Ida' } } } as unknown as Account
  const options = { timeZone: 'Europe/Berlin', limit: 9 }
  const materials = await searchMaterial({} as never, account, query, options)
  expect(materials.map(({ name }) => name)).toEqual(found)
})
