import { expect, test } from 'vitest'
import type { PermissionReading } from '#shared/permission-domain/readings'
import type { PermissionKey } from '#shared/permission-domain/registry'
import { claimedSnapshot, type PermissionSnapshot } from '#shared/permission-domain/snapshot'
import { createPermissionOnboardingWatcher } from './permission-onboarding'
import { watchPermissionGrants } from './permission-remediation'

type Readings = Partial<Record<PermissionKey, PermissionReading>>

function createPermissions(initial: Readings) {
  const listeners = new Set<(snapshot: PermissionSnapshot) => void>()
  let readings = initial
  const getSnapshot = () => claimedSnapshot(readings)
  return {
    getSnapshot,
    subscribe(listener: (snapshot: PermissionSnapshot) => void) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    set(changes: Readings) {
      readings = { ...readings, ...changes }
      for (const listener of listeners) listener(getSnapshot())
    },
  }
}

const BLOCKED: Readings = { microphone: 'granted', accessibility: 'not-determined' }
const GRANTED: Readings = { microphone: 'granted', accessibility: 'granted' }
const newUser = { enabled: true, authenticated: true, guideCompleted: false, historyEntryCount: 0 }
const settled = () => new Promise((resolve) => setImmediate(resolve))

function watch(initial: Readings) {
  const permission = createPermissions(initial)
  const facts = { ...newUser }
  const opened: string[] = []
  const watcher = createPermissionOnboardingWatcher({
    permission,
    isRunning: () => true,
    getOnboardingFacts: async () => ({ ...facts }),
    openPermissionAccess: () => opened.push('guide'),
  })
  return { permission, facts, opened, watcher }
}

test.each([
  { user: 'a new user who has just granted all', initial: BLOCKED, facts: {}, opened: ['guide'] },
  { user: 'one who had granted all before', initial: GRANTED, facts: {}, opened: [] },
  { user: 'one who has dictated before', initial: BLOCKED, facts: { historyEntryCount: 1 }, opened: [] },
  { user: 'one who knows the guide', initial: BLOCKED, facts: { guideCompleted: true }, opened: [] },
])('$user sees the guide: $opened', async ({ initial, facts, opened }) => {
  const watched = watch(initial)
  Object.assign(watched.facts, facts)
  for (const camera of ['granted', 'denied'] as const) {
    watched.permission.set({ ...GRANTED, camera })
    await settled()
  }
  expect(watched.opened).toEqual(opened)
})

test('a user who grants everything before signing in sees the guide at the next change, unless the user changed', async () => {
  const { permission, facts, opened, watcher } = watch(BLOCKED)
  facts.authenticated = false
  permission.set(GRANTED)
  await settled()
  facts.authenticated = true
  permission.set({ camera: 'granted' })
  watcher.resetForUserSwitch()
  await settled()
  expect(opened).toEqual([])
  permission.set(BLOCKED)
  permission.set(GRANTED)
  await settled()
  expect(opened).toEqual(['guide'])
})

test('helpers that see a grant only in a new process are restarted once for all grants', () => {
  const permission = createPermissions({ ...BLOCKED, bluetooth: 'denied' })
  const restarts: unknown[] = []
  watchPermissionGrants({
    permission,
    isListenerHealthyOrStarting: () => true,
    restartHelpers: (names, { keepListener }) => restarts.push([...names, keepListener]),
  })
  permission.set({ accessibility: 'granted', bluetooth: 'granted' })
  permission.set({ camera: 'granted' })
  expect(restarts).toEqual([['fn-listener', 'text-interaction', 'ring-ble-worker', true]])
})
