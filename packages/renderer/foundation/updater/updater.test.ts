/*
 * Drives the updater store with a hand-made updater, so that the test decides when a push and a
 * reply arrive, and checks the prompt and check rules against fixed snapshots. Dismissed versions
 * outlast a single call, so the steps of the prompt test build on each other.
 */
import { expect, test } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import type { UpdaterSnapshot } from '#shared/ipc/updater'
import { createPlatform, type Platform } from '../platform/platform'
import { canCheckForUpdates, markUpdatePromptDismissed, shouldShowUpdatePrompt } from './updater-rules'
import { createUpdaterStore } from './updater-store'

const environment = { ...createPlatform(null, () => 'client').env, target: 'desktop', updatesEnabled: true } as const
const ready: UpdaterSnapshot = { updatesEnabled: true, phase: 'downloaded', availableVersion: '1.2.0' }

test('a push is kept when the reply to an earlier question comes after it, and nothing comes after the end', async () => {
  // `getState` reads this variable at each call, so a later start waits for the new promise.
  let reply = createDeferred<UpdaterSnapshot>()
  let push: (snapshot: UpdaterSnapshot) => void = () => {}
  const updater: Platform['updater'] = {
    getState: () => reply.promise,
    check: async () => ({ hasUpdate: false }),
    install: async () => {},
    onState(listener) {
      push = listener
      return () => {}
    },
  }
  const store = createUpdaterStore({ env: environment, updater })
  let changes = 0
  // Subscribing starts the store, which registers its listener before its first wait, so `push`
  // works on the next line.
  store.subscribe(() => void changes++)
  push(ready)
  // An equal copy is no change, so the count stays at 1.
  push({ ...ready })
  reply.resolve({ updatesEnabled: true, phase: 'idle' })
  await reply.promise
  await Promise.resolve()
  expect([store.getSnapshot(), changes]).toEqual([ready, 1])

  reply = createDeferred()
  store.dispose()
  const restarted = store.start()
  // The store is disposed while its question is open, so the reply reaches only the replaced store
  // and the new one stays idle. The listener left with the first dispose, which keeps the count at
  // 1.
  store.dispose()
  reply.resolve(ready)
  await restarted
  expect([store.getSnapshot().phase, changes]).toEqual(['idle', 1])
})

test('the prompt comes back for a newer version, and stays during an install', () => {
  const isShown = (snapshot: UpdaterSnapshot, pathname = '/boards') =>
    shouldShowUpdatePrompt({ environment, snapshot, pathname })
  expect([isShown(ready), isShown(ready, '/settings'), isShown(ready, '/auth')]).toEqual([true, false, false])
  markUpdatePromptDismissed(ready)
  expect(isShown(ready)).toBe(false)
  expect(isShown({ ...ready, availableVersion: '1.3.0' })).toBe(true)
  // 1.2.0 is still dismissed here, but an install ignores that.
  expect(isShown({ ...ready, phase: 'installing' })).toBe(true)
})

test.each([
  ['downloading', false],
  ['downloaded', false],
  ['up-to-date', true],
  ['error', true],
] as const)('in the phase "%s" a check may start: %s', (phase, expected) => {
  expect(canCheckForUpdates(environment, { updatesEnabled: true, phase })).toBe(expected)
})
