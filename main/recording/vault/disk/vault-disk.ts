import path from 'node:path'
import { isSafeRecordingId } from '#shared/recording-domain/storage/vault-ids'
import type { VaultResult } from '#shared/recording-domain/storage/vault-result'
import { BULK_IO_CONCURRENCY_LIMIT, createConcurrencyLimiter } from './concurrency-limiter'
import { toVaultResult, type VaultWarn } from './fs-errors'
import { createPosixFs, type FsDriver, TEMP_SUFFIX } from './posix-fs'
import { createVaultLayout } from './vault-layout'

export interface VaultDiskOptions {
  readonly rootDir: string
  readonly driver?: FsDriver
  readonly warn: VaultWarn
  onSecurityViolation(keys: string[]): void
}

export type VaultDisk = ReturnType<typeof createVaultDisk>

/** The recordings folder, as every service of the vault uses it. */
export function createVaultDisk({ rootDir, driver, warn, onSecurityViolation }: VaultDiskOptions) {
  const fs = createPosixFs({ warn, driver })
  const layout = createVaultLayout(rootDir, onSecurityViolation)
  let readiness: Promise<void> | null = null

  async function listRecordingIds(): Promise<string[]> {
    const entries = await fs.listDirectory(layout.root)
    return entries.flatMap((entry) => (entry.isDirectory() && isSafeRecordingId(entry.name) ? entry.name : [])).sort()
  }

  async function sweepDirectory(directory: string): Promise<void> {
    const entries = await fs.listDirectory(directory)
    const leftovers = entries.filter((entry) => entry.isFile() && entry.name.endsWith(TEMP_SUFFIX))
    for (const { name } of leftovers) await fs.unlinkIfExists(path.join(directory, name))
    if (leftovers.length > 0) await fs.syncDirectory(directory)
    if (entries.some((entry) => entry.isDirectory() && entry.name === 'assets') && directory !== layout.root) {
      await sweepDirectory(path.join(directory, 'assets'))
    }
  }

  /** Removes what interrupted writes of an earlier run left behind. */
  async function sweepTempArtifacts(): Promise<void> {
    await fs.removeTree(layout.scratchDir)
    await sweepDirectory(layout.root)
    for (const recordingId of await listRecordingIds()) {
      // One unreadable recording must not keep the others from being used, or a new one from starting.
      await sweepDirectory(layout.recordingDir(recordingId)).catch((cause) =>
        warn('Failed to sweep a recording directory', cause),
      )
    }
  }

  /** Prepares the root once. After a failure, the next call tries again. */
  function ready(): Promise<void> {
    readiness ??= fs
      .ensureRootDirDurable(layout.root)
      .then(sweepTempArtifacts)
      .catch((cause) => {
        readiness = null
        throw cause
      })
    return readiness
  }

  /** Creates the directories down to the file. That includes the root, which the user can open and delete. */
  async function ensureParentDir(file: string): Promise<void> {
    const directory = path.dirname(file)
    if (directory === layout.root) return fs.ensureRootDirDurable(directory)
    await ensureParentDir(directory)
    await fs.ensureDirDurable(directory)
  }

  return {
    fs,
    layout,
    warn,
    /** Shared by transcodes, exports and uploads, so that they leave the disk to a running recording. */
    bulkIo: createConcurrencyLimiter(BULK_IO_CONCURRENCY_LIMIT),
    ready,
    listRecordingIds,
    ensureParentDir,
    async writeFile(file: string, content: string | Uint8Array): Promise<void> {
      await ensureParentDir(file)
      await fs.atomicWriteFile(file, content)
    },
    /** Runs one operation. Its keys are checked first, so a bad key is "invalid-key" even on an unusable disk. */
    run<Place, Value>(locate: () => Place, operation: (place: Place) => Promise<Value>): Promise<VaultResult<Value>> {
      return toVaultResult(async () => {
        const place = locate()
        await ready()
        return operation(place)
      })
    },
  }
}
