import { z } from 'zod'
import { lockNameOf, withExclusiveNamedLock } from '#renderer/foundation/recording-storage/named-lock'
import { toVaultResult } from '#renderer/foundation/recording-storage/opfs-errors'
import { createDeferred } from '#shared/async/deferred'
import {
  findLeases,
  getActiveCapturingRecordingIds,
  hasBackupReaders,
  LEASE_KINDS,
  type LeaseKind,
  type LockTableState,
  stepVaultLocks,
  type VaultLease,
  type VaultLockEvent,
} from '#shared/recording-domain/storage/lock-table'
import { isSafeRecordingId } from '#shared/recording-domain/storage/vault-ids'
import { VaultError, vaultErr } from '#shared/recording-domain/storage/vault-result'
import { createListeners } from '#shared/state/listeners'
import type { HeldLease, VaultLocks } from '../vault-client'

const LEASE_PREFIX = lockNameOf('lease:')
const TABLE_LOCK = lockNameOf('leases')
const EVENT_CHANNEL = 'tessaloom:recording:captures:v1'

const leaseSchema = z.object({
  kind: z.enum(LEASE_KINDS),
  leaseId: z.string(),
  holderId: z.string(),
  recordingId: z.string(),
})

function encodeLease({ kind, leaseId, holderId, recordingId }: VaultLease): string {
  return LEASE_PREFIX + [kind, leaseId, holderId, recordingId].join('|')
}

function decodeLease(lockName: string): VaultLease[] {
  if (!lockName.startsWith(LEASE_PREFIX)) return []
  const [kind, leaseId, holderId, recordingId] = lockName.slice(LEASE_PREFIX.length).split('|')
  const lease = leaseSchema.safeParse({ kind, leaseId, holderId, recordingId }).data
  return lease ? [lease] : []
}

export type BrowserLocks = ReturnType<typeof createBrowserLocks>

/**
 * The vault's leases among the tabs of a browser. Each lease is a lock of the browser whose name describes it, so the
 * held locks are the lock table, and a tab that closes or crashes gives its leases back.
 */
export function createBrowserLocks(holderId: string = crypto.randomUUID()) {
  const listeners = createListeners<[VaultLockEvent]>()
  const channel = new BroadcastChannel(EVENT_CHANNEL)

  async function readTable(): Promise<LockTableState> {
    const { held = [] } = await navigator.locks.query()
    // Whoever waits for a lease's end holds its lock for a moment, too, but shared.
    return { leases: held.flatMap(({ name = '', mode }) => (mode === 'exclusive' ? decodeLease(name) : [])) }
  }

  /** The lock becomes free however the capture ends, also with a crash of its tab. */
  function followCapture(lease: VaultLease): void {
    const { recordingId, holderId } = lease
    void navigator.locks.request(encodeLease(lease), { mode: 'shared' }, () =>
      listeners.emit({ kind: 'capture-ended', recordingId, holderId }),
    )
  }

  function announceCapture(lease: VaultLease): void {
    const { recordingId, holderId } = lease
    listeners.emit({ kind: 'capture-started', recordingId, holderId })
    followCapture(lease)
  }

  channel.onmessage = ({ data }: MessageEvent<unknown>) => {
    const lease = leaseSchema.safeParse(data).data
    if (lease) announceCapture(lease)
  }
  // Captures that began before this page. A browser that refuses locks has none.
  readTable().then(
    (table) => findLeases(table, 'capturing').forEach(followCapture),
    () => {},
  )

  async function hold(lease: VaultLease): Promise<HeldLease> {
    const granted = createDeferred()
    const ended = createDeferred()
    const released = navigator.locks.request(encodeLease(lease), () => {
      granted.resolve()
      return ended.promise
    })
    await Promise.race([granted.promise, released])
    if (lease.kind === 'capturing') {
      announceCapture(lease)
      channel.postMessage(lease)
    }
    return {
      ...lease,
      async release() {
        ended.resolve()
        await released
      },
    }
  }

  const acquire = (kind: LeaseKind) => (recordingId: string) =>
    toVaultResult(() => {
      if (!isSafeRecordingId(recordingId)) throw new VaultError('invalid-key')
      return withExclusiveNamedLock(TABLE_LOCK, async () => {
        const lease = { leaseId: crypto.randomUUID(), holderId, recordingId }
        const { granted } = stepVaultLocks(await readTable(), { type: `acquire-${kind}`, ...lease })
        if (!granted) throw new VaultError('lock-conflict')
        return hold({ kind, ...lease })
      })
    })

  const locks: VaultLocks = {
    acquireCapturing: acquire('capturing'),
    acquireWriter: acquire('writer'),
    acquireBackupReader: acquire('backup-reader'),
    acquireBackupExclusive: acquire('backup-exclusive'),
    getActiveCapturingIds: () => toVaultResult(async () => getActiveCapturingRecordingIds(await readTable())),
    hasActiveBackupReaders: async (recordingId) =>
      isSafeRecordingId(recordingId)
        ? toVaultResult(async () => hasBackupReaders(await readTable(), recordingId))
        : vaultErr('invalid-key'),
    subscribe: listeners.add,
  }

  return {
    ...locks,
    async isCapturing(recordingId: string): Promise<boolean> {
      return getActiveCapturingRecordingIds(await readTable()).has(recordingId)
    },
    /** Whether this page may write the recording. */
    async isOwnWriter(recordingId: string): Promise<boolean> {
      const writers = findLeases(await readTable(), 'writer', recordingId)
      return writers.some((lease) => lease.holderId === holderId)
    },
  }
}
