/*
 * Checks how thrown values become the error that a page sees. Each row gives a title, the thrown
 * value, and the expected code, message and retry flag. The rows cover the order of the checks:
 * known classes first, then codes along the causes, then words in the message.
 */
import { expect, test } from 'vitest'
import { IpcCancelledError, sanitizeError } from './ipc-error'

const withCode = (code: string, cause?: unknown) => Object.assign(new Error('failed', { cause }), { code })
/**
 * Wraps the inner error in as many others as the depth says. At 5 it is the sixth in the chain,
 * one beyond the five that are searched.
 */
const nested = (depth: number, inner: Error): Error =>
  depth === 0 ? inner : new Error('outer', { cause: nested(depth - 1, inner) })

/**
 * Its own cause, so a search without a memory of visited errors would meet it repeatedly. The
 * spaces show that the message is trimmed.
 */
function loop(): Error {
  const error = new Error('  round  ')
  error.cause = error
  return error
}

test.each([
  ['a cancellation', new IpcCancelledError(), 'OPERATION_CANCELLED', 'Operation cancelled', false],
  ['a code two causes deep', nested(2, withCode('ENOENT')), 'NOT_FOUND', 'Resource not found', false],
  ['a code too deep to be seen', nested(5, withCode('ENOENT')), 'INTERNAL_ERROR', 'outer', true],
  [
    'the outermost known code',
    withCode('ECONNRESET', withCode('EACCES')),
    'OPERATION_FAILED',
    'Network request failed',
    true,
  ],
  ['causes that come round', loop(), 'INTERNAL_ERROR', 'round', true],
  ['permission before invalid', new Error('Invalid permission'), 'PERMISSION_DENIED', 'Permission denied', false],
  ['a path that was not found', new Error('/home/ann/x not found'), 'NOT_FOUND', 'Resource not found', false],
  ['a validation text, as thrown', new Error(' Invalid id '), 'VALIDATION_ERROR', ' Invalid id ', false],
  ['a time-out without code', new Error('request timed out'), 'INTERNAL_ERROR', 'request timed out', true],
  ['a blank message', new Error('   '), 'INTERNAL_ERROR', 'Operation failed', true],
  ['a thrown text', 'no error object', 'INTERNAL_ERROR', 'Operation failed', true],
])('%s', (_, thrown, code, message, retryable) => {
  expect(sanitizeError(thrown)).toEqual({ code, message, retryable })
})
