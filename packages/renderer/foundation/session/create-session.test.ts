import { expect, test } from 'vitest'
import { IpcRequestError } from '../platform/ipc-result'
import { createSession } from './create-session'

/** A session over a fake core that holds one token, recording what was emitted. */
function openSession(storedToken: string | null) {
  const core = { token: storedToken, failure: null as Error | null }
  const changes: unknown[] = []
  const attempt = () => {
    if (core.failure !== null) throw core.failure
  }
  const session = createSession({
    get: async () => core.token,
    async set(token) {
      attempt()
      core.token = token
    },
    async clear(expected) {
      attempt()
      if (expected !== core.token) throw cancelled
      core.token = null
    },
    setActiveUser: async () => {},
  })
  session.subscribeAuthChange((change) => changes.push(change))
  return { session, core, changes }
}

const cancelled = new IpcRequestError({ code: 'OPERATION_CANCELLED', message: 'Operation cancelled', retryable: false })

test('a refused change changes nothing', async () => {
  const { session, core, changes } = openSession('mine')
  await session.getAccessToken()
  core.failure = cancelled
  await expect(session.persistAuthToken('other')).rejects.toBe(cancelled)
  await expect(session.signOutSession('manual_logout')).rejects.toBe(cancelled)
  await expect(session.persistAuthToken('  ')).rejects.toThrow('blank')
  expect({ token: session.currentAccessToken(), changes }).toEqual({ token: 'mine', changes: [] })
})

test('an expired token ends its session once, and a late refusal of an old one ends nothing', async () => {
  const { session, changes } = openSession('old')
  await session.getAccessToken()
  await Promise.all([session.handleSessionExpired('old'), session.handleSessionExpired('old')])
  expect(changes).toEqual([{ isAuthenticated: false, reason: 'revoked' }])
  await session.persistAuthToken('new')
  await session.handleSessionExpired('old')
  expect(session.currentAccessToken()).toBe('new')
})

test('an expired token that another window has already replaced gives way to the new one', async () => {
  const { session, core, changes } = openSession('old')
  await session.getAccessToken()
  core.token = 'new'
  await session.handleSessionExpired('old')
  expect(session.currentAccessToken()).toBe('new')
  expect(changes).toEqual([{ isAuthenticated: true, reason: 'other_window' }])
})

test('a new token has no account until its profile is known', async () => {
  const { session } = openSession('old')
  await session.getAccessToken()
  session.recordSessionAccount('old', '7')
  expect(session.account.get().accountId).toBe('uid-7')
  await session.persistAuthToken('new')
  session.recordSessionAccount('old', '7')
  expect(session.account.get()).toMatchObject({ token: 'new', accountId: null })
})
