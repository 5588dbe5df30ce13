import { expect, test, vi } from 'vitest'
import { createContentWindowIdentity } from './content-window-identity'

const profile = () => Response.json({ data: { uid: 'u1' } })

function setUp() {
  const account = { token: 'first' }
  const fetch = vi.fn(async () => profile())
  const backend = { cellId: 'us-prod', apiBaseUrl: 'https://api.invalid/' }
  return {
    account,
    fetch,
    resolveScope: createContentWindowIdentity({ backend, fetch, getToken: async () => account.token }),
  }
}

test.each([
  [new Response('', { status: 500 }), 'Account verification failed'],
  [new Response('<html>'), 'Invalid account profile response'],
  [Response.json({ data: { uid: '' } }), 'Invalid account identity'],
])('a failed verification is repeated, a successful one is shared (%#)', async (response, message) => {
  const { fetch, resolveScope } = setUp()
  fetch.mockResolvedValueOnce(response)
  await expect(resolveScope('client')).rejects.toThrow(message)
  expect(await Promise.all([resolveScope('client'), resolveScope('client')])).toEqual([
    '["us-prod","u1"]',
    '["us-prod","u1"]',
  ])
  expect(fetch).toHaveBeenCalledTimes(2)
})

test('an answer for the previous account is not used', async () => {
  const { account, fetch, resolveScope } = setUp()
  fetch.mockImplementationOnce(async () => {
    account.token = 'second'
    return profile()
  })
  await expect(resolveScope('client')).rejects.toThrow('Account changed')
})
