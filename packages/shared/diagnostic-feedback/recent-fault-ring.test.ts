/*
 * Fills a ring of two with a bare fault and a detailed one, then changes an id and pushes the
 * first fault out.
 */
import { expect, test } from 'vitest'
import { createRecentFaultRing } from './recent-fault-ring'

const eventId = 'ABCDEF0123456789ABCDEF0123456789'

test('keeps the newest faults without anything private', () => {
  const ring = createRecentFaultRing(2)
  const first = ring.record({ process: 'main', atMs: 0, cause: new TypeError('x') })
  // Sixty "é" take 120 bytes, and the budget of 64 leaves 32 of them. The blank `errorName` gives
  // way to the name of the cause.
  ring.record({
    process: 'renderer',
    atMs: 1000,
    category: 'é'.repeat(60),
    scope: ' /home/bob/x ',
    level: 'warning',
    eventId,
    errorName: ' ',
    cause: { name: 'Odd' },
  })
  expect(ring.getEntries()).toEqual([
    {
      atMs: 0,
      atIso: '1970-01-01T00:00:00.000Z',
      process: 'main',
      category: 'unknown',
      level: 'error',
      eventId: expect.stringMatching(/^[0-9a-f]{32}$/),
      errorName: 'TypeError',
    },
    {
      atMs: 1000,
      atIso: '1970-01-01T00:00:01.000Z',
      process: 'renderer',
      category: 'é'.repeat(32),
      level: 'warning',
      eventId: eventId.toLowerCase(),
      errorName: 'Odd',
      scope: '[REDACTED_PATH]',
    },
  ])

  first.updateEventId('not an id')
  first.updateEventId(eventId)
  expect(ring.getEntries()[0]?.eventId).toBe(eventId.toLowerCase())
  // The third fault drives the first out of the ring, so the next update must change nothing.
  ring.record({ process: 'main' })
  first.updateEventId('0'.repeat(32))
  expect(ring.getEntries().map((entry) => entry.eventId)).not.toContain('0'.repeat(32))
})
