/*
 * Saves the same contact twice against a fake backend and counts how many creates were sent.
 */
import { expect, test } from 'vitest'
import type { Contact } from '#shared/backend-api/contacts'
import { ensureContact } from './ensure-contact'

test.each([
  { create: 'was stored', isStored: true, isAnswered: true, results: [true, true], sent: 1 },
  { create: 'was stored but not answered', isStored: true, isAnswered: false, results: [true, true], sent: 1 },
  { create: 'was acknowledged but is not listed', isStored: false, isAnswered: true, results: [false, false], sent: 1 },
  { create: 'never arrived', isStored: false, isAnswered: false, results: [false, false], sent: 2 },
])('two saves of a create that $create give $results', async ({ isStored, isAnswered, results, sent }) => {
  // Shared by both saves, so the second finds what the first stored.
  const contacts: Contact[] = []
  let sentCount = 0
  async function add(): Promise<string> {
    sentCount += 1
    if (isStored) contacts.push({ contactId: 'id', name: 'Teun' })
    // Thrown after the push, this imitates a lost reply. It is no `ApiBusinessError`, so the list
    // is searched before giving up.
    if (!isAnswered) throw new TypeError('Failed to fetch')
    return 'id'
  }
  const save = (acknowledgedId?: string) =>
    ensureContact({ name: 'teun', acknowledgedId, add, readList: async () => contacts })

  const first = await save()
  // Handing on the acknowledged id keeps the unlisted contact from being sent again.
  const second = await save(first.contactId)
  expect([[first.ok, second.ok], sentCount]).toEqual([results, sent])
})
