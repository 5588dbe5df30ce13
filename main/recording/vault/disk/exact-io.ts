import type { FileHandle } from 'node:fs/promises'
import type { VaultBytes } from '#shared/ipc/recording-vault'

/** Writes at a position, continuing after short writes. */
export async function writeAll(handle: FileHandle, bytes: Uint8Array, position: number): Promise<void> {
  for (let written = 0; written < bytes.length; ) {
    const { bytesWritten } = await handle.write(bytes, written, bytes.length - written, position + written)
    if (bytesWritten <= 0) throw new Error('Short write returned 0 bytes')
    written += bytesWritten
  }
}

/** Returns fewer bytes only at the end of the file. */
export async function readUpTo(handle: FileHandle, maxLength: number, position: number): Promise<VaultBytes> {
  const bytes = new Uint8Array(Math.max(0, maxLength))
  for (let filled = 0; filled < bytes.length; ) {
    const { bytesRead } = await handle.read(bytes, filled, bytes.length - filled, position + filled)
    if (bytesRead === 0) return bytes.slice(0, filled)
    filled += bytesRead
  }
  return bytes
}

export async function readExact(handle: FileHandle, length: number, position: number): Promise<VaultBytes> {
  const bytes = await readUpTo(handle, length, position)
  if (bytes.length < length) throw new Error('Unexpected EOF while reading exact byte range')
  return bytes
}
