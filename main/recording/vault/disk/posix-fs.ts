import { randomUUID } from 'node:crypto'
import { constants, type Dirent } from 'node:fs'
import nodeFs, { type FileHandle } from 'node:fs/promises'
import path from 'node:path'
import type { VaultBytes } from '#shared/ipc/recording-vault'
import { readExact, writeAll } from './exact-io'
import { extractErrnoCode, unlessMissing, type VaultWarn } from './fs-errors'

const DIR_MODE = 0o700
const FILE_MODE = 0o600
export const TEMP_SUFFIX = '.tmp'
/** Windows cannot sync a directory. This is about the real file system, whichever system the run claims to be. */
const CAN_SYNC_DIRECTORIES = path.sep === '/'

const { O_RDONLY, O_RDWR, O_CREAT, O_EXCL, O_NOFOLLOW = 0 } = constants
/** A file of the vault is never reached through a symbolic link. */
const OPEN_FLAGS = { read: O_RDONLY | O_NOFOLLOW, update: O_RDWR | O_NOFOLLOW }

export type FsDriver = Pick<
  typeof nodeFs,
  'lstat' | 'mkdir' | 'open' | 'readdir' | 'rename' | 'rm' | 'stat' | 'statfs' | 'unlink'
>

/** A temporary file that takes its final name only when it is complete and on disk. */
export interface StagedFile {
  readonly handle: FileHandle
  /** `confirm` runs just before the rename and may throw to prevent it. */
  publish(confirm?: () => void): Promise<void>
  /** Removes the file unless it was published. Never fails. */
  discard(): Promise<void>
}

export type PosixFs = ReturnType<typeof createPosixFs>

/** The vault's way to the disk: durable changes, and reads for which a missing file is a value. */
export function createPosixFs({ warn, driver = nodeFs }: { warn: VaultWarn; driver?: FsDriver }) {
  const open = (file: string, mode: keyof typeof OPEN_FLAGS) => driver.open(file, OPEN_FLAGS[mode])

  /** A failed close never hides the result or the first failure. */
  const closeLogged = (handle: FileHandle) =>
    handle.close().catch((cause) => warn('Failed to close file handle during cleanup', cause))

  async function closeAfter<Value>(handle: FileHandle, use: (handle: FileHandle) => Promise<Value>): Promise<Value> {
    try {
      return await use(handle)
    } finally {
      await closeLogged(handle)
    }
  }

  async function withFile<Value>(
    file: string,
    mode: keyof typeof OPEN_FLAGS,
    use: (handle: FileHandle) => Promise<Value>,
  ) {
    return closeAfter(await open(file, mode), use)
  }

  async function syncDirectory(directory: string): Promise<void> {
    if (!CAN_SYNC_DIRECTORIES) return
    const handle = await driver.open(directory, O_RDONLY)
    await closeAfter(handle, (opened) => opened.sync()).catch((cause: unknown) => {
      // Some network shares cannot. Their files are synced all the same.
      if (!['EINVAL', 'ENOTSUP'].includes(extractErrnoCode(cause) ?? '')) throw cause
    })
  }

  async function ensureRootDirDurable(root: string): Promise<void> {
    const stats = await unlessMissing(driver.stat(root))
    if (stats?.isDirectory()) return
    if (stats !== null) throw new Error('Recordings root path is not a directory')
    await driver.mkdir(root, { recursive: true, mode: DIR_MODE })
    await syncDirectory(path.dirname(root))
    await syncDirectory(root)
  }

  async function ensureDirDurable(directory: string): Promise<void> {
    try {
      await driver.mkdir(directory, { mode: DIR_MODE })
    } catch (cause) {
      if (extractErrnoCode(cause) === 'EEXIST' && (await driver.lstat(directory)).isDirectory()) return
      throw cause
    }
    await syncDirectory(path.dirname(directory))
  }

  async function unlinkIfExists(file: string): Promise<boolean> {
    return (await unlessMissing(driver.unlink(file))) !== null
  }

  async function stageFile(target: string, temporary = `${target}.${randomUUID()}${TEMP_SUFFIX}`): Promise<StagedFile> {
    const handle = await driver.open(temporary, O_RDWR | O_CREAT | O_EXCL, FILE_MODE)
    let isRenamed = false
    return {
      handle,
      async publish(confirm) {
        await handle.sync()
        await handle.close()
        confirm?.()
        await driver.rename(temporary, target)
        isRenamed = true
        await syncDirectory(path.dirname(target))
      },
      async discard() {
        if (isRenamed) return
        await closeLogged(handle)
        await unlinkIfExists(temporary).catch((cause) => warn('Failed to clean up temporary file', cause))
      },
    }
  }

  /** A crash or a failure leaves the old content or the new one, never a mixture. */
  async function atomicWriteFile(target: string, content: string | Uint8Array): Promise<void> {
    const staged = await stageFile(target)
    try {
      await writeAll(staged.handle, typeof content === 'string' ? Buffer.from(content) : content, 0)
      await staged.publish()
    } finally {
      await staged.discard()
    }
  }

  function readBinaryFileIfExists(file: string): Promise<VaultBytes | null> {
    return unlessMissing(withFile(file, 'read', async (handle) => readExact(handle, (await handle.stat()).size, 0)))
  }

  return {
    driver,
    open,
    closeLogged,
    withFile,
    syncDirectory,
    ensureRootDirDurable,
    ensureDirDurable,
    unlinkIfExists,
    stageFile,
    atomicWriteFile,
    readBinaryFileIfExists,
    async readTextFileIfExists(file: string): Promise<string | null> {
      const bytes = await readBinaryFileIfExists(file)
      return bytes === null ? null : new TextDecoder().decode(bytes)
    },
    /** Keeps no handle open between reads. */
    async readOnDemandRange(file: string, position: number, length: number): Promise<VaultBytes> {
      return length <= 0 ? new Uint8Array() : withFile(file, 'read', (handle) => readExact(handle, length, position))
    },
    /** The size of a regular file; null for anything else. */
    async regularFileSize(file: string): Promise<number | null> {
      const stats = await unlessMissing(driver.lstat(file))
      return stats?.isFile() ? stats.size : null
    },
    /** A missing directory is empty. */
    async listDirectory(directory: string): Promise<Dirent[]> {
      return (await unlessMissing(driver.readdir(directory, { withFileTypes: true }))) ?? []
    },
    async deleteDurably(file: string): Promise<void> {
      if (await unlinkIfExists(file)) await syncDirectory(path.dirname(file))
    },
    removeTree: (directory: string) => driver.rm(directory, { recursive: true, force: true }),
  }
}
