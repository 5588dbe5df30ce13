import { CancelledError } from '@tanstack/react-query'
import { expect, test } from 'vitest'
import { classifyRequestError, isAbortError } from './classify-request-error'

test.each([
  { error: new TypeError('Load Failed'), is: { type: 'network', retryable: true, reportCategory: 'http' } },
  { error: new TypeError('x is undefined'), is: { type: 'unknown', retryable: true, reportCategory: 'unknown' } },
  { error: new DOMException('', 'TimeoutError'), is: { type: 'network', retryable: true, reportCategory: 'http' } },
  { error: { code: 'ERR_NETWORK' }, is: { type: 'network', retryable: true, reportCategory: 'http' } },
  { error: { status: 403 }, is: { type: 'forbidden', statusCode: 403, retryable: false, reportCategory: 'auth' } },
  { error: { status: 404 }, is: { type: 'not-found', statusCode: 404, retryable: false, reportCategory: 'http' } },
  { error: { statusCode: 503 }, is: { type: 'server', statusCode: 503, retryable: true, reportCategory: 'http' } },
  { error: { status: 429 }, is: { type: 'unknown', statusCode: 429, retryable: true, reportCategory: 'http' } },
  { error: { status: '500' }, is: { type: 'unknown', retryable: true, reportCategory: 'unknown' } },
])('$error is $is.type', ({ error, is }) => {
  expect(classifyRequestError(error)).toEqual({ ...is, originalError: error })
})

test('a superseded fetch counts as aborted', () => {
  expect(isAbortError(new CancelledError())).toBe(true)
})
