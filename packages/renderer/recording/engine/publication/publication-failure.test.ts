import { expect, test } from 'vitest'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { API_CODE } from '#shared/backend-api/codes'
import { allowsReseal, classifyPublicationFailure } from './publication-failure'
import { PublicationBlockedError, type PublicationBlockReason, PublicationDeferredError } from './publication-step'

const http = (status: number) =>
  new HttpError({ method: 'POST', path: '/', response: new Response(null, { status }), body: null })
const code = (value: number) => new ApiBusinessError({ code: value }, '')

test('goes on by itself after a lost connection, a busy backend and the next sign-in', () => {
  const passing = [new TypeError('Failed to fetch'), code(API_CODE.signInExpired), code(API_CODE.tooManyRequests)]
  for (const error of [...passing, ...[401, 408, 429, 500, 503].map(http)])
    expect(classifyPublicationFailure(error)).toBe('unreachable')
  for (const error of [new PublicationDeferredError(), new DOMException('', 'AbortError')])
    expect(classifyPublicationFailure(error)).toBe('deferred')
})

test.each<[PublicationBlockReason, boolean, Error[]]>([
  ['rejected', true, [http(400), http(403), http(404), code(API_CODE.notFound)]],
  ['too-large', true, [http(413), code(API_CODE.tooLarge)]],
  ['storage-full', true, [code(API_CODE.storageFull)]],
  ['disk-full', false, [code(API_CODE.diskFull)]],
  ['note-changed', false, [code(API_CODE.noteNotFound)]],
  ['receipt-mismatch', false, [new PublicationBlockedError('receipt-mismatch')]],
  ['sync-failed', false, [new Error('Unforeseen')]],
])('stops at "%s", and replaces what was sent: %s', (reason, isReplaced, errors) => {
  for (const error of errors) expect(classifyPublicationFailure(error)).toBe(reason)
  expect(allowsReseal(reason)).toBe(isReplaced)
})
