/*
 * Checks the lock table by feeding actions to stepVaultLocks, starting from an empty state. The
 * table test takes one lease for holder a on recording r, asks for a second one, and compares the
 * refusal reason, the grant and the identity of the state. The last test builds up several leases
 * and drops one holder.
 */
import { expect, test } from 'vitest'
import { emptyLockTableState, type LeaseKind, type LockTableState, stepVaultLocks } from './lock-table'

/**
 * The lease id comes from the number of leases held, so a run of grants yields lease0, lease1 and
 * so on. After a release the count falls and an id could repeat, which would be refused as
 * invalid-request.
 */
const acquire = (state: LockTableState, kind: LeaseKind, holderId: string, recordingId = 'r') =>
  stepVaultLocks(state, { type: `acquire-${kind}`, holderId, recordingId, leaseId: `lease${state.leases.length}` })

// The columns are the held kind, the wanted kind, the second holder, its recording and the
// expected reason, where null means granted.
test.each<[LeaseKind, LeaseKind, string, string, string | null]>([
  ['writer', 'capturing', 'a', 'r', null],
  ['writer', 'capturing', 'b', 'r', 'writer-busy'],
  ['writer', 'writer', 'a', 'r', 'writer-busy'],
  ['writer', 'writer', 'b', 'other', null],
  ['capturing', 'capturing', 'a', 'other', 'capturing-busy'],
  ['capturing', 'writer', 'a', 'r', null],
  ['capturing', 'writer', 'b', 'r', 'capturing-busy'],
  ['capturing', 'backup-reader', 'a', 'r', 'capturing-busy'],
  ['capturing', 'backup-exclusive', 'a', 'r', 'capturing-busy'],
  ['backup-reader', 'backup-reader', 'b', 'r', null],
  ['backup-reader', 'capturing', 'b', 'r', null],
  ['backup-reader', 'backup-exclusive', 'a', 'r', 'backup-readers-busy'],
  ['backup-exclusive', 'backup-reader', 'a', 'r', 'backup-exclusive-busy'],
  ['backup-exclusive', 'capturing', 'a', 'r', 'backup-exclusive-busy'],
  ['backup-exclusive', 'writer', 'b', 'r', null],
])('while a holds %s on r, %s for %s on %s: %s', (held, wanted, holderId, recordingId, reason) => {
  const { state } = acquire(emptyLockTableState(), held, 'a')
  const step = acquire(state, wanted, holderId, recordingId)
  // A refusal must hand back the very same state object, so the third value compares identity, not
  // content.
  expect([step.reason, step.granted, step.state === state]).toEqual([reason, reason === null, reason !== null])
})

test('releasing a holder ends its capture and leaves the leases of others', () => {
  let { state } = acquire(emptyLockTableState(), 'backup-reader', 'b')
  // Capturing has to come last, since a running capture blocks a backup reader on the same
  // recording.
  for (const kind of ['backup-reader', 'writer', 'capturing'] as const) state = acquire(state, kind, 'a').state
  expect(stepVaultLocks(state, { type: 'release-holder', holderId: 'a' })).toMatchObject({
    state: { leases: [{ holderId: 'b' }] },
    releasedLeases: [{ kind: 'capturing' }, { kind: 'writer' }, { kind: 'backup-reader' }],
    events: [{ kind: 'capture-ended', recordingId: 'r', holderId: 'a' }],
  })
})
