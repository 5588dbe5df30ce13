import path from 'node:path'
import type { FreeSpaceReport } from '#shared/ipc/recording-vault'
import { MIN_FREE_SPACE_BYTES } from '#shared/recording-domain/storage/vault-result'
import { extractErrnoCode } from './fs-errors'
import type { FsDriver } from './posix-fs'

async function readAvailableBytes(driver: FsDriver, directory: string): Promise<number | null> {
  try {
    const { bavail, bsize } = await driver.statfs(directory)
    const availableBytes = bavail * bsize
    return Number.isFinite(availableBytes) && availableBytes >= 0 ? availableBytes : null
  } catch (cause) {
    const errno = extractErrnoCode(cause)
    if (errno === 'ENOSYS' || errno === 'ENOTSUP') return null
    const parent = path.dirname(directory)
    if (errno === 'ENOENT' && parent !== directory) return readAvailableBytes(driver, parent)
    throw cause
  }
}

/** Asks at the nearest directory that exists, so it works before the root does. */
export async function checkFreeSpace(driver: FsDriver, root: string): Promise<FreeSpaceReport> {
  const availableBytes = await readAvailableBytes(driver, root)
  const sufficient = availableBytes === null || availableBytes >= MIN_FREE_SPACE_BYTES
  return { availableBytes, sufficient, minRequiredBytes: MIN_FREE_SPACE_BYTES }
}
