import { expect, test } from 'vitest'
import { validateExternalUrl } from './external-url'

const PANE = 'x-apple.systempreferences:com.apple.preference'

test.each([
  ['  https://example.com ', 'https://example.com/'],
  ['mailto:ann@example.com', 'mailto:ann@example.com'],
  ['maps:?q=Lisbon', 'maps:?q=Lisbon'],
  [`${PANE}.keyboard`, `${PANE}.keyboard`],
  [`${PANE}.security?Privacy_Microphone`, `${PANE}.security?Privacy_Microphone`],
  [null, 'EMPTY_URL'],
  ['  ', 'EMPTY_URL'],
  ['no address', 'INVALID_URL'],
  ['file:///etc/passwd', 'BLOCKED_PROTOCOL'],
  ['maps:?z=3&t=m', 'BLOCKED_PROTOCOL'],
  ['maps:?q=%20', 'BLOCKED_PROTOCOL'],
  ['maps:?q=Lisbon&run=1', 'BLOCKED_PROTOCOL'],
  ['maps:?q=Lisbon#here', 'BLOCKED_PROTOCOL'],
  [`${PANE}.keyboard?Privacy_Microphone`, 'BLOCKED_PROTOCOL'],
  [`${PANE}.security`, 'BLOCKED_PROTOCOL'],
  [`${PANE}.security?Other`, 'BLOCKED_PROTOCOL'],
])('%s on a Mac: %s', (address, outcome) => {
  const result = validateExternalUrl(address, 'mac')
  expect(result.valid ? result.url.href : result.reason).toBe(outcome)
})

test('allows maps and settings panes only on macOS', () => {
  expect(validateExternalUrl('maps:?q=Lisbon', 'win')).toEqual({ valid: false, reason: 'BLOCKED_PROTOCOL' })
  expect(validateExternalUrl(`${PANE}.keyboard`, 'linux')).toEqual({ valid: false, reason: 'BLOCKED_PROTOCOL' })
})
