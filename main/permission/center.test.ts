/*
 * Tests the permission center against a scripted system whose readings and answers can be changed
 * in the middle of a test. Requests, opened settings panes and grant outcomes go into one log, so
 * their order is checked as well. The later tests cover requests that overlap or fail, and the
 * rule that a snapshot keeps its identity until something changes.
 */
import { expect, test, vi } from 'vitest'
import { DEFERRED_VERDICT, type PermissionVerdict } from '#shared/permission-domain/grant'
import type { PermissionReading } from '#shared/permission-domain/readings'
import { byPermissionKey, type PermissionKey } from '#shared/permission-domain/registry'
import { createPermissionCenter } from './center'

function setUp(readings: Partial<Record<PermissionKey, PermissionReading>>) {
  const system = {
    readings,
    /** The system's answer to the request, and the status that it reports afterwards. */
    answer: (_key: PermissionKey): Promise<PermissionVerdict> => Promise.resolve(DEFERRED_VERDICT),
  }
  const happened: string[] = []
  // A permission without a scripted reading counts as 'not-determined'. The single and the full
  // read share this function, so they cannot disagree.
  const read = (key: PermissionKey) => system.readings[key] ?? 'not-determined'
  const center = createPermissionCenter({
    read,
    readAll: async () => byPermissionKey(read),
    requestFromOs(key) {
      happened.push(`ask for ${key}`)
      return system.answer(key)
    },
    sendDeepLink: (key) => happened.push(`open the pane of ${key}`),
    noteGrantOutcome: (_, outcome) => happened.push(outcome),
  })
  const onSnapshot = vi.fn()
  center.subscribe(onSnapshot)
  const takeHappened = () => happened.splice(0)
  return { system, center, onSnapshot, takeHappened }
}

test('a deferred request waits the first time and opens the settings pane the second', async () => {
  const { center, takeHappened } = setUp({})
  await center.grant('accessibility')
  expect(takeHappened()).toEqual(['ask for accessibility', 'awaiting-system-answer'])
  // The system is asked again even now. The pane opens only after that request is deferred once
  // more.
  await center.grant('accessibility')
  expect(takeHappened()).toEqual([
    'ask for accessibility',
    'open the pane of accessibility',
    'fell-through-to-deep-link',
  ])
  // After a confirmed grant is lost, it is requested again.
  center.writeAvailability('accessibility', 'available')
  await center.grant('accessibility')
  expect(takeHappened()).toEqual(['ask for accessibility', 'awaiting-system-answer'])
})

// Each row gives the reading before the request, the reading after it and the expected steps. A
// refusal counts as 'user-cancelled' if the permission was undecided before, but leads to the
// settings pane if it was already denied.
test.each<[PermissionReading, PermissionReading, string[]]>([
  ['granted', 'granted', ['already-granted']],
  ['not-determined', 'granted', ['ask for microphone', 'granted-after-prompt']],
  ['not-determined', 'denied', ['ask for microphone', 'user-cancelled']],
  ['denied', 'denied', ['ask for microphone', 'open the pane of microphone', 'fell-through-to-deep-link']],
])('a microphone that is %s and then %s', async (before, after, steps) => {
  const { system, center, takeHappened } = setUp({ microphone: before })
  system.answer = async () => {
    // The reading changes before the answer arrives, and the snapshot that `grant` returns has to
    // show the new one.
    system.readings.microphone = after
    return { kind: 'settled', granted: after === 'granted' }
  }
  const snapshot = await center.grant('microphone')
  expect(snapshot.entries.microphone.reading).toBe(after)
  expect(takeHappened()).toEqual(steps)
})

test('a pending request is not repeated, and can be made again after a failure', async () => {
  const { system, center, takeHappened } = setUp({})
  // A placeholder until the request is made, when it becomes the function that rejects the pending
  // answer.
  let fail = (_: Error) => {}
  system.answer = () =>
    new Promise((_, reject) => {
      fail = reject
    })
  const first = center.grant('microphone')
  // While the request is pending, `recheck` returns the very same promise and does not start work
  // of its own.
  expect(center.recheck('microphone')).toBe(first)
  // The request may reach the system only after `grant` has returned. Failing earlier would call
  // the placeholder and leave the promise pending.
  await vi.waitFor(() => expect(takeHappened()).toEqual(['ask for microphone']))
  fail(new Error('The system is busy'))
  await expect(first).rejects.toThrow('busy')
  system.answer = async () => ({ kind: 'settled', granted: true })
  await center.grant('microphone')
  expect(takeHappened()).toEqual(['ask for microphone', 'granted-after-prompt'])
})

test('only a change makes a new snapshot', async () => {
  const { system, center, onSnapshot } = setUp({ microphone: 'denied' })
  const snapshot = await center.readSnapshot()
  // `toBe` compares identity: a second read with equal results has to return the same object.
  expect(await center.readSnapshot()).toBe(snapshot)
  center.writeAvailability('systemAudio', 'unchecked')
  expect(center.getSnapshot()).toBe(snapshot)
  // Three reads or writes led to a single notification, the one for the first snapshot.
  expect(onSnapshot.mock.calls).toEqual([[snapshot]])

  system.readings.microphone = 'granted'
  expect(center.refresh('microphone')).toBe('granted')
  expect(onSnapshot).toHaveBeenLastCalledWith(center.getSnapshot())
  // Entries that did not change are carried over as the same objects, so they can be compared by
  // identity.
  expect(center.getSnapshot().entries.camera).toBe(snapshot.entries.camera)
})
