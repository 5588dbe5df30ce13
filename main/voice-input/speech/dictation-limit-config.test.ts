import { expect, test, vi } from 'vitest'
import { createDictationLimitConfig, type DictationLimitService } from './dictation-limit-config'

const payload = (value: unknown) => ({ code: 0, data: { appConfigs: [{ name: 'dictation_max_duration', value }] } })

function setUp(answers: (() => Response | Promise<Response>)[]) {
  const clock = { atMs: 0 }
  const user = { token: 'a' as string | null }
  const fetch = vi.fn(async () => (answers.shift() ?? (() => Response.error()))())
  const limit = createDictationLimitConfig({
    getApiBaseUrl: () => 'https://host.test/api/',
    getToken: async () => user.token,
    log: { info() {}, warn() {}, error() {} },
    fetch: fetch as typeof globalThis.fetch,
    now: () => clock.atMs,
  })
  return { limit, fetch, clock, user }
}

test('asks again after ten minutes, and after a failure only when half a minute has passed', async () => {
  const { limit, fetch, clock } = setUp([
    () => Response.json(payload('120')),
    () => new Response('', { status: 403 }),
    () => Response.json(payload(90)),
  ])
  expect(await limit.refresh()).toBe(120)
  clock.atMs += 599_999
  expect(await limit.refresh()).toBe(120)
  clock.atMs += 1
  expect(await limit.refresh()).toBe(120)
  clock.atMs += 29_999
  expect(await limit.refresh()).toBe(120)
  expect(fetch).toHaveBeenCalledTimes(2)
  expect(await limit.refresh(true)).toBe(90)
  expect(fetch).toHaveBeenCalledWith('https://host.test/api/app/config', expect.anything())
})

test('the limit of one user is not kept for the next', async () => {
  const { limit, user } = setUp([() => Response.json(payload(120)), () => Response.json({ code: 0, data: {} })])
  await limit.refresh()
  user.token = 'b'
  expect(await limit.refresh(true)).toBeNull()
  limit.noteSessionLimit(60)
  user.token = null
  expect(await limit.refresh(true)).toBeNull()
  expect(limit.getCachedSeconds()).toBeNull()
})

test('ignores a reply that arrives after a reset', async () => {
  const limit: DictationLimitService = setUp([
    () => {
      limit.reset()
      return Response.json(payload(120))
    },
  ]).limit
  expect(await limit.refresh()).toBeNull()
  expect(limit.getCachedSeconds()).toBeNull()
})
