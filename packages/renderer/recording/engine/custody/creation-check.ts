import { isStableUidOwner, type RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { RecordingVaultClient } from '../../vault/vault-client'
import { createNamedError } from '../recording-failure'

/** Whether a new recording can be offered. It throws a quota error when the disk is too full. */
export type RecordingCreationCheck = (owner: RecordingOwner) => Promise<'ready' | 'unavailable'>

export interface CreationCheckOptions {
  readonly vault: Pick<RecordingVaultClient, 'checkFreeSpace'>
  isSignedIn(owner: RecordingOwner): boolean
}

export function createRecordingCreationCheck({ vault, isSignedIn }: CreationCheckOptions): RecordingCreationCheck {
  return async (owner) => {
    if (!isStableUidOwner(owner) || !isSignedIn(owner)) return 'unavailable'
    const space = await vault.checkFreeSpace()
    if (space.ok ? !space.value.sufficient : space.code === 'storage-full') {
      throw createNamedError('QuotaExceededError', 'Recording storage quota is exhausted')
    }
    return space.ok && isSignedIn(owner) ? 'ready' : 'unavailable'
  }
}
