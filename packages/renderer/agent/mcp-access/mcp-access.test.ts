import { expect, test } from 'vitest'
import { HttpError } from '#renderer/foundation/http/request-errors'
import { isSafeClientRedirect } from './client-redirect'
import { classifyMcpAccessError, isStaleConsentRequest } from './mcp-access-error'

const answer = (status: number, body: unknown = {}) =>
  new HttpError({ method: 'POST', path: '/oauth/consent', response: new Response(null, { status }), body })
const invalidRequest = { error: 'invalid_request' }

test.each([
  { error: answer(401, invalidRequest), kind: 'unauthorized', isStale: false },
  { error: answer(429), kind: 'rate_limited', isStale: false },
  { error: answer(400), kind: 'invalid', isStale: false },
  { error: answer(400, invalidRequest), kind: 'invalid', isStale: true },
  { error: answer(500, invalidRequest), kind: 'invalid', isStale: false },
  { error: answer(500, 'Bad gateway'), kind: 'unknown', isStale: false },
  { error: new TypeError('Failed to fetch'), kind: 'unknown', isStale: false },
])('$error.message with $error.body is $kind', ({ error, kind, isStale }) => {
  expect([classifyMcpAccessError(error), isStaleConsentRequest(error)]).toEqual([kind, isStale])
})

test.each([
  ['https://desk.example/done?code=1', true],
  ['http://127.0.0.1:9000/done', true],
  ['harbour-desk://callback?code=1', true],
  ['JavaScript:alert(1)', false],
  [' java\nscript:alert(1)', false],
  ['data:text/html,<script>1</script>', false],
  ['vbscript:msgbox(1)', false],
  ['blob:https://desk.example/1', false],
  ['file:///etc/passwd', false],
  ['/done', false],
])('going back to %j: %s', (address, isSafe) => {
  expect(isSafeClientRedirect(address)).toBe(isSafe)
})
