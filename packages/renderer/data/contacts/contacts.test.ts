/*
 * Covers the index letters, the order and search of contacts, the avatar of a blank name and the
 * parsing of speaker indexes.
 */
import { expect, test } from 'vitest'
import { avatarColorOf, avatarInitialOf } from './contact-avatar'
import { contactInitialOf, frequentContacts, groupContactsByInitial, matchesContactSearch } from './contact-index'
import { readSpeakerIndex } from './read-speaker-index'

test.each([
  [' Émile', 'E'],
  ['zoe', 'Z'],
  ['李雷', 'L'],
  ['曾宁', 'Z'],
  ['王芳', 'W'],
  ['7 of 9', '#'],
  ['😀', '#'],
  ['', '#'],
])('“%s” files under %s', (name, initial) => {
  expect(contactInitialOf(name)).toBe(initial)
})

test('orders by initial, name and id, and picks frequent contacts by their notes', () => {
  const contacts = [
    { contactId: 'd', name: '3rd floor', noteCount: 0 },
    { contactId: 'c', name: 'Lea', noteCount: 2, email: 'LEA@mill.example' },
    { contactId: 'b', name: 'Lea' },
    { contactId: 'a', name: '曾宁', noteCount: 5 },
  ]
  // Joins the ids into one string, so a group reads as its initial and its ids: 'Lbc' is L with b
  // before c, two equal names ordered by id.
  const ids = (list: { contactId: string }[]) => list.map(({ contactId }) => contactId).join('')

  expect(groupContactsByInitial(contacts).map((group) => group.initial + ids(group.contacts))).toEqual([
    'Lbc',
    'Za',
    '#d',
  ])
  // 'b' has no count and 'd' has 0, so both drop out.
  expect(ids(frequentContacts(contacts))).toBe('ac')
  expect(ids(contacts.filter((contact) => matchesContactSearch(contact, ' lea@ ')))).toBe('c')
})

test('gives an empty name the avatar of a question mark', () => {
  expect([avatarInitialOf(' '), avatarColorOf(' '), avatarColorOf('Ida')]).toEqual(['?', '#7a8699', '#e06292'])
})

test('reads only plain whole numbers as a speaker index', () => {
  expect(['0', '42 '].map(readSpeakerIndex)).toEqual([0, 42])
  // `flatMap` drops each undefined, so an empty result shows that every text was refused. The last
  // one is 2^53 + 1, beyond the safe integers.
  expect(['007', '-1', '1.5', '', '9007199254740993'].flatMap((text) => readSpeakerIndex(text) ?? [])).toEqual([])
})
