import { expect, test } from 'vitest'
import { createKeyedQueue } from './keyed-queue'

test('tasks of one key wait for each other, also after a failure; other keys do not wait', async () => {
  const enqueue = createKeyedQueue()
  const started: string[] = []
  let fail: (error: Error) => void = () => {}

  const first = enqueue('a', () => {
    started.push('a1')
    return new Promise<void>((_, reject) => {
      fail = reject
    })
  })
  const second = enqueue('a', async () => started.push('a2'))
  await enqueue('b', async () => started.push('b1'))
  expect(started).toEqual(['a1', 'b1'])

  fail(new Error('disk full'))
  await expect(first).rejects.toThrow('disk full')
  await second
  expect(started).toEqual(['a1', 'b1', 'a2'])
})
