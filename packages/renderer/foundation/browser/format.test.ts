import { expect, onTestFinished, test } from 'vitest'
import { setCurrentLocale } from '#renderer/messages/current-locale'
import { formatBytes, formatDuration } from './format'

test.each([
  [Number.NaN, '0 B'],
  [-5, '0 B'],
  [0.5, '0.5 B'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1065, '1 KB'],
  [1536, '1.5 KB'],
  [10_239, '10 KB'],
  [1_048_575, '1024 KB'],
  [2 * 1024 ** 4, '2048 GB'],
])('%d bytes read "%s"', (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text)
})

test('sizes are written as in the language of the page', () => {
  onTestFinished(() => setCurrentLocale('en'))
  setCurrentLocale('fr')
  expect([formatBytes(0), formatBytes(2.5 * 1024 ** 2)]).toEqual(['0 o', '2,5 Mo'])
})

test.each([
  [0, '00:00'],
  [5.9, '00:05'],
  [3599, '59:59'],
  [3600, '1:00:00'],
  [360_000, '100:00:00'],
])('%d seconds read "%s"', (seconds, text) => {
  expect(formatDuration(seconds)).toBe(text)
})
