import { close, closeSync, fsync, fsyncSync, openSync } from 'node:fs'

/** Returns when a file's content, or the names in a folder, would outlast a power cut. */
export function syncNow(path: string): void {
  const opened = openSync(path, 'r')
  try {
    fsyncSync(opened)
  } finally {
    closeSync(opened)
  }
}

/** Nobody waits for it. */
export function syncLater(path: string): void {
  const opened = openSync(path, 'r')
  fsync(opened, () => close(opened))
}
