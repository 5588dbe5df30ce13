import { randomUUID } from 'node:crypto'
import type { VaultLockSummary } from '#shared/diagnostic-feedback/desktop-slice'
import type { DiscardOutcome, DiscardReply, VaultDiscardRequest } from '#shared/ipc/recording-vault'
import {
  emptyLockTableState,
  findLeases,
  getActiveCapturingRecordingIds,
  getWriterHolder,
  hasBackupReaders,
  isRecordingCapturing,
  type LeaseKind,
  type LockAction,
  type LockStep,
  stepVaultLocks,
  type VaultLease,
  type VaultLockEvent,
} from '#shared/recording-domain/storage/lock-table'
import { isSafeRecordingId } from '#shared/recording-domain/storage/vault-ids'
import { type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import type { Off } from '#shared/state/disposables'
import { createListeners } from '#shared/state/listeners'

export const DEFAULT_DISCARD_TIMEOUT_MS = 10_000
const INTERNAL_DISCARD_HOLDER_PREFIX = '__main-discard__:'

export interface DiscardRoutes {
  /** Returns whether the request was delivered. */
  sendToWriter(holderId: string, request: VaultDiscardRequest): boolean
  removeDirect(recordingId: string): Promise<VaultResult>
}

interface PendingDiscard {
  readonly writer: VaultLease
  settle(result: VaultResult<DiscardOutcome>): void
}

export type LockBroker = ReturnType<typeof createLockBroker>

/** Holds the one lock table, in memory only, and arranges a discard with the window that writes the recording. */
export function createLockBroker() {
  const listeners = createListeners<[VaultLockEvent]>()
  const pendingDiscards = new Map<string, PendingDiscard>()
  let table = emptyLockTableState()

  function step(action: LockAction): LockStep {
    const result = stepVaultLocks(table, action)
    table = result.state
    for (const event of result.events) listeners.emit(event)
    return result
  }

  function acquire(kind: LeaseKind, recordingId: string, holderId: string): VaultResult<VaultLease> {
    if (!isSafeRecordingId(recordingId)) return vaultErr('invalid-key')
    const lease = { leaseId: `${kind}:${randomUUID()}`, recordingId, holderId }
    const { granted, reason } = step({ type: `acquire-${kind}`, ...lease })
    if (granted) return vaultOk({ kind, ...lease })
    return vaultErr(reason === 'invalid-request' ? 'invalid-key' : 'lock-conflict')
  }

  function releaseLease(leaseId: string, holderId: string): VaultResult {
    const lease = table.leases.find((held) => held.leaseId === leaseId)
    if (lease !== undefined && lease.holderId !== holderId) return vaultErr('ownership-mismatch')
    step({ type: 'release-lease', leaseId })
    return vaultOk()
  }

  /**
   * Notes what a lost page holds now, and returns the function that releases exactly that. A page keeps its id across
   * a reload, so by the time of the release the same holder may own new leases.
   */
  function prepareHolderRelease(holderId: string): () => void {
    const { releasedLeases } = stepVaultLocks(table, { type: 'release-holder', holderId })
    const asked = [...pendingDiscards.values()].filter(({ writer }) => writer.holderId === holderId)
    return () => {
      for (const { leaseId } of releasedLeases) step({ type: 'release-lease', leaseId })
      for (const discard of pendingDiscards.values()) {
        if (asked.includes(discard) || releasedLeases.includes(discard.writer)) discard.settle(vaultErr('aborted'))
      }
    }
  }

  async function discardDirectly(recordingId: string, routes: DiscardRoutes): Promise<VaultResult<DiscardOutcome>> {
    // The lease keeps every window from starting to write while the files go.
    const lease = acquire('writer', recordingId, INTERNAL_DISCARD_HOLDER_PREFIX + randomUUID())
    if (!lease.ok) return lease
    try {
      const removed = await routes.removeDirect(recordingId)
      return removed.ok ? vaultOk({ mode: 'direct' }) : removed
    } finally {
      step({ type: 'release-lease', leaseId: lease.value.leaseId })
    }
  }

  function forwardDiscard(writer: VaultLease, routes: DiscardRoutes): Promise<VaultResult<DiscardOutcome>> {
    return new Promise((resolve) => {
      const requestId = randomUUID()
      const timer = setTimeout(() => settle(vaultErr('aborted')), DEFAULT_DISCARD_TIMEOUT_MS).unref()
      function settle(result: VaultResult<DiscardOutcome>): void {
        pendingDiscards.delete(requestId)
        clearTimeout(timer)
        resolve(result)
      }
      pendingDiscards.set(requestId, { writer, settle })
      if (!routes.sendToWriter(writer.holderId, { requestId, recordingId: writer.recordingId }))
        settle(vaultErr('aborted'))
    })
  }

  async function requestDiscard(recordingId: string, routes: DiscardRoutes): Promise<VaultResult<DiscardOutcome>> {
    if (!isSafeRecordingId(recordingId)) return vaultErr('invalid-key')
    if (isRecordingCapturing(table, recordingId)) return vaultErr('lock-conflict')
    const writer = getWriterHolder(table, recordingId)
    if (writer === null) return discardDirectly(recordingId, routes)
    if (writer.holderId.startsWith(INTERNAL_DISCARD_HOLDER_PREFIX)) return vaultErr('lock-conflict')
    return forwardDiscard(writer, routes)
  }

  /** A reply that comes too late is ignored. */
  function replyDiscard(requestId: string, holderId: string, reply: DiscardReply): VaultResult {
    const discard = pendingDiscards.get(requestId)
    if (discard !== undefined && discard.writer.holderId !== holderId) return vaultErr('ownership-mismatch')
    discard?.settle(reply.ok ? vaultOk({ mode: 'forwarded' }) : reply)
    return vaultOk()
  }

  return {
    acquire,
    releaseLease,
    prepareHolderRelease,
    requestDiscard,
    replyDiscard,
    subscribe: listeners.add,
    onCaptureAcquired: (listener: (recordingId: string) => void): Off =>
      listeners.add(({ kind, recordingId }) => kind === 'capture-started' && listener(recordingId)),
    isCapturing: (recordingId: string) => isRecordingCapturing(table, recordingId),
    getActiveCapturingIds: () => [...getActiveCapturingRecordingIds(table)],
    hasActiveBackupReaders: (recordingId: string): VaultResult<boolean> =>
      isSafeRecordingId(recordingId) ? vaultOk(hasBackupReaders(table, recordingId)) : vaultErr('invalid-key'),
    getSummary: (): VaultLockSummary => ({
      hasCapturingLock: findLeases(table, 'capturing').length > 0,
      writerCount: findLeases(table, 'writer').length,
      backupReaderCount: findLeases(table, 'backup-reader').length,
      pendingDiscardCount: pendingDiscards.size,
    }),
    dispose(): void {
      for (const discard of pendingDiscards.values()) discard.settle(vaultErr('aborted'))
      listeners.clear()
    },
  }
}
