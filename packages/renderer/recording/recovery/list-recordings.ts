import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../vault/vault-client'
import { inspectRecoveryDirectory } from './inspect-directory'
import type { RecoveryEntry } from './recovery-entry'

export interface RecoveryListing {
  readonly recordings: readonly RecoveryEntry[]
  readonly unreadableCount: number
  readonly unreadableDirectories: readonly string[]
}

interface ListingOptions {
  /** Recordings that this page captures, besides those for which the vault holds a lease. */
  readonly capturing?: ReadonlySet<string>
}

/** Lists the owner's audio, newest first. If any directory cannot be read, the whole listing fails. */
export async function listRecoveryRecordings(
  vault: RecordingVaultClient,
  owner: RecordingOwner,
  { capturing }: ListingOptions = {},
): Promise<RecoveryListing> {
  const directories = unwrapVaultResult(await vault.listRecordings(), 'Failed to list recording directories')
  const active = unwrapVaultResult(
    await vault.locks.getActiveCapturingIds(),
    'Failed to inspect active recording captures',
  )
  const recordings: RecoveryEntry[] = []
  const unreadableDirectories: string[] = []
  for (const directory of directories) {
    if (active.has(directory) || capturing?.has(directory)) continue
    const found = await inspectRecoveryDirectory(vault, directory, owner)
    if (found.kind === 'entry') recordings.push(found.entry)
    if (found.kind === 'unreadable') unreadableDirectories.push(directory)
  }
  recordings.sort((a, b) => b.createdAt - a.createdAt || a.directory.localeCompare(b.directory))
  return { recordings, unreadableCount: unreadableDirectories.length, unreadableDirectories }
}
