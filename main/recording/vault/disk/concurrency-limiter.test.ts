import { expect, test } from 'vitest'
import { createConcurrencyLimiter } from './concurrency-limiter'

test('waiters start in order as slots come free; one that gives up takes no slot', async () => {
  const limiter = createConcurrencyLimiter(1)
  const release = await limiter.acquire()
  const impatient = new AbortController()
  const gaveUp = limiter.acquire(impatient.signal)
  const started: string[] = []
  const [second, third] = ['second', 'third'].map((name) => limiter.acquire().finally(() => started.push(name)))
  impatient.abort()
  await expect(gaveUp).rejects.toMatchObject({ name: 'AbortError' })
  release()
  release()
  const releaseSecond = await second
  expect(started).toEqual(['second'])
  releaseSecond?.()
  await third
})
