/*
 * Renames a fake ring through a link and compares what is left afterwards: the outcome, the name,
 * the connection state, the shown error and the number of connections. The large table varies how
 * the ring behaves when it is given the name, by replacing its setBtName reply after the link has
 * connected. The smaller tests cover the names written on the way, the names and states that are
 * refused, and a disconnect or a worker crash during the rename.
 */
import { expect, test, vi } from 'vitest'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import { type FakeRing, never, refuse } from '../fake-sdk.fixture'
import { connectedRig, outcomeOf, pass } from './link-rig.fixture'

const OLD_NAME = 'Ring Pro'

/** Replaces what the ring does when it is given a name. */
const onWrite = (act: (ring: FakeRing, name: string) => unknown) => (ring: FakeRing) => {
  ring.replies.setBtName = async (name) => void (await act(ring, name))
}
/**
 * The write is answered first and the drop follows 300 ms later. getBtName gives the new name
 * whatever the ring advertises, so a ring listed under its old name can still be confirmed after
 * the reconnect.
 */
const dropAdvertising = (advertisedName: string) =>
  onWrite((ring, name) => {
    ring.name = advertisedName
    ring.replies.getBtName = async () => name
    setTimeout(ring.drop, 300)
  })

/**
 * One connection means that the name was confirmed on the spot, two that the ring had to be
 * connected again.
 */
const renamed = (connections: number) => ({ outcome: 'ok', name: 'New', state: 'online', errorCode: null, connections })
const kept = (outcome: string) => ({ outcome, name: OLD_NAME, state: 'online', errorCode: outcome, connections: 1 })

test.each([
  { ring: 'confirms in place', prepare: () => {}, ...renamed(1) },
  {
    ring: 'confirms only the second time',
    prepare: onWrite((ring, name) => void setTimeout(() => Object.assign(ring, { name }), 3000)),
    ...renamed(1),
  },
  {
    ring: 'never answers the write',
    prepare: onWrite((ring, name) => Object.assign(ring, { name }) && never()),
    ...renamed(1),
  },
  { ring: 'drops', prepare: dropAdvertising('New'), ...renamed(2) },
  { ring: 'drops and is listed under both names', prepare: dropAdvertising('Ring Pro [New]'), ...renamed(2) },
  { ring: 'drops and is listed under its old name', prepare: dropAdvertising(OLD_NAME), ...renamed(2) },
  {
    ring: 'drops before it answers the write',
    prepare: onWrite((ring, name) => {
      Object.assign(ring, { name }).drop()
      throw new Error('command waiter is closed')
    }),
    ...renamed(2),
  },
  {
    ring: 'goes silent',
    prepare: onWrite((ring, name) => {
      ring.name = name
      ring.replies.getBtName = never
    }),
    ...renamed(2),
  },
  { ring: 'keeps its old name', prepare: onWrite(() => {}), ...kept('RING_RENAME_TIMEOUT') },
  {
    ring: 'rejects the name',
    prepare: onWrite(refuse(new RingSdkError('ERR_RING_INVALID_ARGUMENT', 'no'))),
    ...kept('RING_RENAME_FAILED'),
  },
  {
    ring: 'drops and keeps its old name',
    prepare: onWrite((ring) => ring.drop()),
    ...kept('RING_RENAME_FAILED'),
    errorCode: null,
    connections: 2,
  },
  {
    ring: 'drops and stays away',
    prepare: onWrite((ring) => Object.assign(ring, { isNear: false }).drop()),
    ...kept('RING_RENAME_FAILED'),
    state: 'error',
  },
])('renaming a ring that $ring: $outcome', async ({ ring: _, prepare, ...expected }) => {
  const onRenamed = vi.fn()
  const { ring, link } = await connectedRig({ onRenamed })
  prepare(ring)
  const outcome = outcomeOf(link.rename(' New '))
  // The new name, already trimmed, is shown while the ring has yet to confirm it.
  expect(link.getView()).toMatchObject({ connectionState: 'renaming', name: 'New' })
  await pass(15_000)

  const { name, connectionState: state, errorCode } = link.getView()
  expect({ outcome: await outcome, name, state, errorCode, connections: link.getState().connectionGeneration }).toEqual(
    expected,
  )
  const notice = { ringId: 'ring-a', name: 'New', bluetoothId: 'ring-a', macAddress: null }
  expect(onRenamed.mock.calls).toEqual(expected.outcome === 'ok' ? [[notice]] : [])

  ring.isNear = true
  ring.requests.length = 0
  // Whatever the outcome, battery polling must run again in the end. The 35 s leave room for a
  // slow attempt after 30 s, which brings back the ring that stayed away.
  await pass(35_000)
  expect(ring.requests).toContain('getBatteryStatus')
})

// In the first two rows the target is the beginning of the current name, so a name with a
// different first letter is written in between. Upper and lower case count as different. An equal
// name succeeds without a write.
test.each([
  { from: 'Ring Pro', to: 'Ring', written: ['corvelle', 'Ring'] },
  { from: 'corvelle 2', to: 'corvelle', written: ['Corvelle', 'corvelle'] },
  { from: 'Ring', to: 'Ring', written: [] },
])('renaming "$from" to "$to" writes $written', async ({ from, to, written }) => {
  const { ring, link } = await connectedRig()
  await link.connect({ name: from })
  const setBtName = vi.spyOn(ring.replies, 'setBtName')
  const outcome = outcomeOf(link.rename(to))
  await pass(5000)
  expect([await outcome, setBtName.mock.calls.flat()]).toEqual(['ok', written])
})

test('refuses a bad name, and a ring that is capturing', async () => {
  const { ring, link } = await connectedRig()
  link.setSessionActive(true)
  // The name is checked before the state, so the first two fail for their name although a capture
  // is running.
  const outcomes = await Promise.all([' ', '戒'.repeat(7), 'New'].map((name) => outcomeOf(link.rename(name))))
  expect([outcomes, ring.requests]).toEqual([['RING_NAME_EMPTY', 'RING_NAME_TOO_LONG', 'RING_BUSY'], []])
})

test('a disconnect during the rename wins', async () => {
  const { link } = await connectedRig()
  const outcome = outcomeOf(link.rename('New'))
  await pass(500)
  await link.disconnect()
  expect(await outcome).toBe('RING_RENAME_FAILED')
  // Longer than the slow interval, so a timer left over from the rename would show itself.
  await pass(60_000)
  expect(link.getView().connectionState).toBe('manually_disconnected')
})

test('a worker crash during the write does not leave the ring renaming', async () => {
  const { ring, link, worker } = await connectedRig()
  ring.replies.setBtName = never
  const outcome = outcomeOf(link.rename('New'))
  await pass()
  worker.crash()
  // Enough for the first fast attempt, which follows the crash after 1 s.
  await pass(1000)
  expect([await outcome, link.getView().connectionState]).toEqual(['RING_RENAME_FAILED', 'online'])
})
