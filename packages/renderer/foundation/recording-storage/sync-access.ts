/** Exclusive access to one file of the browser's private store. Only workers can have it. */
export interface SyncAccessHandle {
  read(bytes: Uint8Array, options: { at: number }): number
  write(bytes: Uint8Array, options: { at: number }): number
  getSize(): number
  truncate(size: number): void
  flush(): void
  close(): void
}

declare global {
  interface FileSystemFileHandle {
    /** Only in workers. */
    createSyncAccessHandle(): Promise<SyncAccessHandle>
    /** Replaces a file of that name. Not every browser has it. */
    move?(directory: FileSystemDirectoryHandle, name: string): Promise<void>
  }
}

/** Continues after short writes. */
export function writeAll(handle: SyncAccessHandle, bytes: Uint8Array, position: number): void {
  for (let written = 0; written < bytes.length; ) {
    const count = handle.write(bytes.subarray(written), { at: position + written })
    if (count <= 0) throw new DOMException('The file store accepted no more bytes', 'QuotaExceededError')
    written += count
  }
}

/** Returns fewer bytes only at the end of the file. */
export function readUpTo(handle: SyncAccessHandle, maxLength: number, position: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(Math.max(0, Math.min(maxLength, handle.getSize() - position)))
  return bytes.subarray(0, handle.read(bytes, { at: position }))
}

/** Makes the file hold exactly these bytes. */
export async function replaceContent(file: FileSystemFileHandle, bytes: Uint8Array): Promise<void> {
  const handle = await file.createSyncAccessHandle()
  try {
    writeAll(handle, bytes, 0)
    handle.truncate(bytes.length)
    handle.flush()
  } finally {
    handle.close()
  }
}
