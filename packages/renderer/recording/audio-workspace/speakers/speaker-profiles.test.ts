import { expect, test } from 'vitest'
import { buildSpeakerProfiles } from './speaker-profiles'

test.each([
  { stored: '__self__', name: 'Ida' },
  { stored: '__self__', isSuppressed: true, name: undefined },
  { stored: 'Old name', name: 'Old name' },
  { stored: 'Old name', link: '0', name: 'Ida' },
  { stored: 'Old name', link: 'marit', isSuppressed: true, name: 'Marit' },
  { stored: 'Old name', link: 'deleted', name: undefined },
  { stored: 'Old name', link: 'nameless', name: undefined },
])('a speaker stored as $stored and linked to $link is called $name', ({ stored, link, isSuppressed, name }) => {
  const profiles = buildSpeakerProfiles({
    audio: { speakerMap: { 1: stored }, speakerContactMap: {} },
    contacts: [
      { contactId: 'marit', name: 'Marit' },
      { contactId: 'nameless', name: ' ' },
    ],
    links: link ? { 1: link } : {},
    suppressedIds: new Set(isSuppressed ? ['1'] : []),
    self: { name: 'Ida' },
  })
  expect(profiles.get('1')?.name).toBe(name)
})
