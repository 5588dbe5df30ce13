/*
 * Checks how readings of the system and the application's own evidence lead to a card's action,
 * how two readings around a request give its outcome, and how snapshots fill in what was not read.
 */
import { expect, test } from 'vitest'
import { grantOutcome } from './grant'
import { type PermissionReading, readingFromMediaAccessStatus } from './readings'
import type { PermissionKey } from './registry'
import { cardAction } from './selectors'
import { claimedSnapshot, type PermissionAvailability, unreadableSnapshot } from './snapshot'

// An unsupported reading removes the card whatever the evidence says, and for system audio the
// evidence, once there, outweighs the reading.
test.each<[PermissionKey, PermissionReading, PermissionAvailability, ReturnType<typeof cardAction>]>([
  ['accessibility', 'granted', 'not-applicable', 'done'],
  ['accessibility', 'denied', 'not-applicable', 'grant'],
  ['bluetooth', 'unsupported', 'not-applicable', null],
  ['systemAudio', 'unreadable', 'unchecked', 'grant'],
  ['systemAudio', 'granted', 'unchecked', 'recheck'],
  ['systemAudio', 'unreadable', 'available', 'done'],
  ['systemAudio', 'unreadable', 'unavailable', 'restart'],
  ['systemAudio', 'unsupported', 'available', null],
])('the card of %s, read as %s and %s, offers %s', (key, reading, availability, action) => {
  expect(cardAction(key, { reading, availability })).toBe(action)
})

// A grant before the request decides the outcome alone, even if the later reading is a denial.
test.each<[PermissionReading, PermissionReading, ReturnType<typeof grantOutcome>]>([
  ['granted', 'denied', 'already-granted'],
  ['unreadable', 'granted', 'granted-after-prompt'],
  ['not-determined', 'denied', 'user-cancelled'],
  ['not-determined', 'not-determined', 'fell-through-to-deep-link'],
  ['restricted', 'restricted', 'fell-through-to-deep-link'],
])('a request between %s and %s ended as %s', (before, after, outcome) => {
  expect(grantOutcome(before, after)).toBe(outcome)
})

test('what was not read is unreadable, what is not claimed does not exist', () => {
  // "unsupported" is not among the system's answers, so it must not hide the card as a missing
  // permission would.
  expect(readingFromMediaAccessStatus('unsupported')).toBe('unreadable')
  // System audio is the one permission that needs a self-check, so it starts as unchecked.
  expect(unreadableSnapshot().entries).toMatchObject({
    microphone: { reading: 'unreadable', availability: 'not-applicable' },
    systemAudio: { reading: 'unreadable', availability: 'unchecked' },
  })
  expect(claimedSnapshot({ microphone: 'granted' }).entries).toMatchObject({
    microphone: { reading: 'granted' },
    camera: { reading: 'unsupported' },
  })
})
