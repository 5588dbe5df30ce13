import { expect, test } from 'vitest'
import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import type { Contact } from '#shared/backend-api/contacts'
import { type ContactChangeState, type ContactSave, createContactChanges } from './contact-changes'
import { createPhotoUpload } from './contact-photo'

type Fate = 'answered' | 'unanswered' | 'lost' | 'ignored' | 'refused'

/** A backend that keeps contacts by id, whose next writes meet the given fates. */
function createBackend(contacts: Contact[] = []) {
  const fates: Fate[] = []
  const sent: object[] = []
  const states: ContactChangeState[] = []
  const uploads: File[] = []
  let alreadySaved: readonly string[] = []
  let cached: readonly Contact[] | undefined = structuredClone(contacts)

  async function write<Result>(request: object, apply: () => Result): Promise<Result> {
    const fate = fates.shift() ?? 'answered'
    sent.push(request)
    if (fate === 'refused') throw new ApiBusinessError({ code: 3 }, '')
    if (fate === 'lost') throw new TypeError('Failed to fetch')
    const before = structuredClone(contacts)
    const result = apply()
    if (fate === 'unanswered') throw new TypeError('Failed to fetch')
    if (fate === 'ignored') contacts.splice(0, contacts.length, ...before)
    return result
  }

  const photoOf = (key: string | null | undefined) => key && `https://files.example/${key}?signature=${sent.length}`
  const changes = createContactChanges({
    backend: {
      add: ({ contactId = '', photoKey, ...fields }) =>
        write({ add: fields.name }, () => {
          const isNew = contacts.every((contact) => contact.contactId !== contactId)
          if (isNew) contacts.push({ ...fields, contactId, photo: photoOf(photoKey) ?? undefined })
          return contactId
        }),
      edit: (id, { photoKey, ...fields }) =>
        write({ edit: Object.keys({ ...fields, ...(photoKey !== undefined && { photoKey }) }) }, () => {
          const contact = contacts.find(({ contactId }) => contactId === id)
          Object.assign(contact ?? {}, fields, photoKey !== undefined && { photo: photoOf(photoKey) })
        }),
      delete: (id) =>
        write({ delete: id }, () => {
          contacts.splice(
            contacts.findIndex(({ contactId }) => contactId === id),
            1,
          )
        }),
    },
    readCachedList: () => cached,
    async readListAfresh() {
      cached = structuredClone(contacts)
      return cached
    },
    resolvePhoto: createPhotoUpload({
      async upload(file) {
        uploads.push(file)
        return { fileId: 'f', fileKey: 'key', url: 'https://files.example/key?signature=upload' }
      },
      resolveUrl: () => Promise.reject(new Error('The upload told the address')),
    }),
    onReadBack: () => {},
    onStateChange: (state) => states.push(state),
    onAlreadySaved: (fields) => {
      alreadySaved = fields
    },
  })
  const save = (change: Omit<ContactSave, 'kind'>) =>
    changes.run({ kind: 'save', ...change }).then(
      () => 'saved',
      (error: Error) => error.name,
    )
  return { changes, contacts, fates, sent, states, uploads, save, alreadySaved: () => alreadySaved }
}

test.each<{ fate: Fate; results: string[]; state: ContactChangeState; count: number }>([
  { fate: 'answered', results: ['saved', 'saved'], state: 'ready', count: 1 },
  { fate: 'unanswered', results: ['TypeError', 'saved'], state: 'ready', count: 1 },
  { fate: 'lost', results: ['TypeError', 'ContactChangeUnconfirmedError'], state: 'creation-unknown', count: 0 },
  {
    fate: 'ignored',
    results: ['ContactChangeUnconfirmedError', 'ContactChangeUnconfirmedError'],
    state: 'creation-acknowledged',
    count: 0,
  },
])('saving a new contact twice, when its creation is $fate, sends it once', async ({ fate, results, state, count }) => {
  const { save, fates, sent, states, contacts, changes } = createBackend()
  const teun = { fields: { name: 'Teun', email: '' } }
  fates.push(fate)

  expect([await save(teun), await save(teun)]).toEqual(results)
  expect({ sent, count: contacts.length, state: states.at(-1) }).toEqual({ sent: [{ add: 'Teun' }], count, state })

  // When the user asks for it, the same contact is sent again, and still exists once.
  changes.allowCreation()
  expect([await save(teun), contacts.length]).toEqual(['saved', 1])
})

test('what was changed after an unanswered creation is saved too', async () => {
  const { save, fates, sent, contacts } = createBackend()
  const photo = new File([], 'teun.png')
  fates.push('unanswered', 'refused')
  await save({ fields: { name: 'Teun', email: 'old@mill.example' }, photo })
  const next = { fields: { name: 'Teun', email: 'new@mill.example' }, photo }
  expect([await save(next), await save(next)]).toEqual(['ApiBusinessError', 'saved'])
  expect(sent).toEqual([{ add: 'Teun' }, { edit: ['email'] }, { edit: ['email'] }])
  expect(contacts).toMatchObject([{ name: 'Teun', email: 'new@mill.example' }])
})

test('an edit sends only what differs, and a retry only what is still missing', async () => {
  const { save, fates, sent, uploads, contacts, alreadySaved } = createBackend([
    { contactId: 'a', name: 'Anouk', phone: '1', photo: 'https://files.example/old?signature=0' },
  ])
  expect(await save({ contactId: 'a', fields: { name: 'Anouk ', email: '' } })).toBe('saved')
  expect([sent, alreadySaved()]).toEqual([[], ['name', 'email']])

  const change = { contactId: 'a', fields: { name: 'Anouk de Wit', phone: '1' }, photo: new File([], 'anouk.png') }
  fates.push('lost', 'unanswered')
  expect([await save(change), await save(change), await save(change)]).toEqual(['TypeError', 'TypeError', 'saved'])
  expect(sent).toEqual([{ edit: ['name', 'photoKey'] }, { edit: ['name', 'photoKey'] }])
  expect([uploads.length, alreadySaved()]).toEqual([1, ['name', 'phone', 'photo']])

  fates.push('ignored')
  expect(await save({ contactId: 'a', fields: {}, photo: null })).toBe('ContactChangeUnconfirmedError')
  expect(await save({ contactId: 'a', fields: {}, photo: null })).toBe('saved')
  expect(contacts[0]?.photo).toBeNull()
  expect(await save({ contactId: 'gone', fields: { name: 'Joris' } })).toBe('ContactChangeUnconfirmedError')
})

test('a deletion counts only when the list shows it, and a second press shares the first one', async () => {
  const { changes, fates, sent, contacts } = createBackend([{ contactId: 'a', name: 'Anouk' }])
  const remove = () => changes.run({ kind: 'delete', contactId: 'a' })
  fates.push('ignored')
  await expect(remove()).rejects.toThrow('Contact change could not be confirmed')
  await Promise.all([remove(), remove(), changes.waitForPending()])
  expect([sent.length, contacts]).toEqual([2, []])
})
