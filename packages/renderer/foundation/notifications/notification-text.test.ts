import { expect, test } from 'vitest'
import { fitNotificationText, truncateUtf8WithEllipsis } from './notification-text'

test.each([
  ['short', 5, 'short'],
  ['longer', 5, 'lo…'],
  ['longer', 3, ''],
  ['🎈🎈🎈', 11, '🎈🎈…'],
  ['🎈🎈', 6, ''],
])('cuts %s to %i bytes', (text, budget, result) => {
  expect(truncateUtf8WithEllipsis(text, budget)).toBe(result)
})

test('a long title takes the room of the description', () => {
  const description = 'The answer is ready.'
  expect(fitNotificationText({ title: 'a'.repeat(236), description }, 256)).toMatchObject({ description })
  expect(fitNotificationText({ title: 'a'.repeat(300), description }, 256)).toEqual({
    title: `${'a'.repeat(253)}…`,
    description: '',
  })
})
