import { expect, test } from 'vitest'
import { isVoiceInputActivationTimestamp } from './key-listener-vocabulary'

test.each([
  ['18446744073709551615', true],
  ['18446744073709551616', false],
  ['0', true],
  ['', false],
  ['000000000000000000001', false],
  ['-1', false],
  [1, false],
])('%o as the time of a key press: %s', (value, expected) => {
  expect(isVoiceInputActivationTimestamp(value)).toBe(expected)
})
