import { readFileSync, renameSync, watch, writeFileSync } from 'node:fs'
import path from 'node:path'

export type PrivacyStatus = 'granted' | 'denied' | 'undetermined'

/** Stands in for the system's privacy settings; other programs read and write it too. */
const file = process.env.HOST_PRIVACY_FILE

/** Returns the user's decision. Without the file, everything is granted. */
export function readPrivacy(permission: string): PrivacyStatus {
  return readSettings()[permission] ?? 'granted'
}

export function writePrivacy(permission: string, status: PrivacyStatus): void {
  if (!file) return
  writeFileSync(`${file}.tmp`, JSON.stringify({ ...readSettings(), [permission]: status }))
  renameSync(`${file}.tmp`, file)
}

/** Calls the listener whenever this permission's status changes. */
export function followPrivacy(permission: string, listener: () => void): () => void {
  if (!file) return () => {}
  let known = readPrivacy(permission)
  const watcher = watch(path.dirname(file), () => {
    const status = readPrivacy(permission)
    if (status === known) return
    known = status
    listener()
  })
  watcher.unref()
  return () => watcher.close()
}

let lastSettings: Record<string, PrivacyStatus> = {}

function readSettings(): Record<string, PrivacyStatus> {
  if (!file) return {}
  try {
    lastSettings = JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    // The file is being replaced: keep the previous settings until it is readable.
  }
  return lastSettings
}
