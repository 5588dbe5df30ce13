import { expect, test } from 'vitest'
import { ApiBusinessError, HttpError } from '../http/request-errors'
import { toApiErrorCopy } from './api-error-copy'

const GiB = 2 ** 30
const fallback = () => 'fallback'
const http = (status: number, body: unknown = {}) =>
  new HttpError({ method: 'GET', path: '/', response: new Response(null, { status }), body })
const refused = (code: number, data?: object) => new ApiBusinessError({ code, data }, 'request')

test.each([
  { error: new DOMException('', 'AbortError'), copy: null },
  { error: refused(10001), copy: null },
  { error: http(401, { code: 10002 }), copy: { message: expect.stringContaining('Sign in again') } },
  { error: http(400, { reason: 'platform_invalid' }), copy: { message: expect.stringContaining('Update') } },
  { error: http(500, { code: 500 }), copy: { message: expect.stringContaining('is having problems') } },
  { error: new TypeError('Failed to fetch'), copy: { message: expect.stringContaining('Check the network') } },
  { error: refused(3), copy: { message: 'This no longer exists.', code: 3 } },
  { error: refused(12505), copy: { message: expect.stringContaining('disk'), code: 12505 } },
  { error: new Error('odd'), copy: { message: 'fallback' } },
  { error: refused(19999), copy: { message: 'fallback', code: 19999 } },
  {
    error: refused(12302, { usedSize: 9 * GiB, limitSize: 10 * GiB }),
    copy: { message: 'Not enough storage: 1 GB left.', code: 12302 },
  },
  {
    error: refused(12302, { usedSize: 9 * GiB, limitSize: 10 * GiB, reservedBytes: GiB / 2 }),
    copy: { message: expect.stringContaining('512 MB left. Uploads'), code: 12302 },
  },
  {
    error: refused(12302, { usedSize: 1, limitSize: 0 }),
    copy: { message: expect.stringContaining('full'), code: 12302 },
  },
])('$error.name $error.message', ({ error, copy }) => {
  expect(toApiErrorCopy(error, fallback)).toEqual(copy)
})
