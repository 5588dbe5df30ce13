import os from 'node:os'
import type { RedactionHints } from '#shared/diagnostic-feedback/identity-hints'

function readHint(read: () => string): string | undefined {
  try {
    return read().trim() || undefined
  } catch {
    // A user without an entry in the system's list has no name; the other hints still help.
    return undefined
  }
}

/** What the operating system knows about its user, for keeping it out of logs and reports. */
export function readRuntimeRedactionHints(): RedactionHints {
  return {
    homedir: readHint(os.homedir),
    hostname: readHint(os.hostname),
    username: readHint(() => os.userInfo().username),
  }
}
