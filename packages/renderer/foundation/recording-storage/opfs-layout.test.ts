/*
 * Checks that a file vanishing between its opening and its read yields null, while another failure
 * reaches the caller.
 */
import { expect, test } from 'vitest'
import { readFileRange } from './opfs-layout'

test.each([
  { cause: 'NotFoundError', outcome: null },
  { cause: 'NotAllowedError', outcome: expect.objectContaining({ name: 'NotAllowedError' }) },
])('a file that is removed while it is read counts as missing: $cause', async ({ cause, outcome }) => {
  const file = { size: 9, slice: () => ({ arrayBuffer: async () => Promise.reject(new DOMException('', cause)) }) }
  const directory = { getFileHandle: async () => ({ getFile: async () => file }) } as never
  // The caught error becomes the value, so both cases share one comparison.
  expect(await readFileRange(directory, 'pcm.bin', () => [0, 9]).catch((error) => error)).toEqual(outcome)
})
