import { closeSync, existsSync, readFileSync, unwatchFile, watchFile } from 'node:fs'
import type { MainLogger } from '#main/lib/logger'
import { claimFile } from '../../../scripts/lock.mjs'

/** Who has the keys writes its name right after locking the file, and may be followed by a third application. */
const LOOK_MS = 1000

interface KeysRequest {
  /** Runs at once if this application has the keys already. */
  onFree(): void
  /** `holder` is the name of the application that has them. */
  onTaken(holder: string): void
}

/** One application on each desktop listens to the keys. With two, what is dictated would be written twice. */
export interface DesktopKeys {
  /** Takes the keys as soon as no other application has them. A later request replaces this one. */
  take(request: KeysRequest): void
  release(): void
}

export interface DesktopKeysOptions {
  /** The same for all applications on the desktop. Null without a desktop. */
  readonly file: string | null
  /** What the others call this application. */
  readonly name: string
  readonly log: MainLogger
}

interface Claim {
  request: KeysRequest
  /** Null when it is this application. Unknown at first. */
  holder?: string | null
  /** The system unlocks the file when this is closed, also by the end of the process. */
  descriptor: number | null
  readonly released: AbortController
}

export function createDesktopKeys({ file, name, log }: DesktopKeysOptions): DesktopKeys {
  let current: Claim | null = null

  function tell({ holder, request }: Claim): void {
    if (holder === null) request.onFree()
    else if (holder) request.onTaken(holder)
  }

  async function waitForOther(lockFile: string, claim: Claim): Promise<number | null> {
    function readHolder(): void {
      // The lock stays when somebody deletes its file.
      if (existsSync(lockFile)) claim.holder = readFileSync(lockFile, 'utf8')
      tell(claim)
    }
    watchFile(lockFile, { interval: LOOK_MS }, readHolder)
    try {
      readHolder()
      return await claimFile(lockFile, name, { waits: true, signal: claim.released.signal })
    } finally {
      unwatchFile(lockFile, readHolder)
    }
  }

  async function obtain(claim: Claim, lockFile: string): Promise<void> {
    const { signal } = claim.released
    const descriptor = await claimFile(lockFile, name)
    claim.descriptor = descriptor ?? (signal.aborted ? null : await waitForOther(lockFile, claim))
    if (signal.aborted) close(claim)
  }

  async function claimKeys(claim: Claim): Promise<void> {
    try {
      if (file !== null) await obtain(claim, file)
    } catch (error) {
      log.warn('voice-input', 'Another application may listen to the same keys', { error: String(error) })
    }
    if (claim.released.signal.aborted) return
    claim.holder = null
    tell(claim)
  }

  return {
    take(request) {
      if (current === null) {
        current = { request, descriptor: null, released: new AbortController() }
        void claimKeys(current)
      } else {
        current.request = request
        tell(current)
      }
    },
    release() {
      current?.released.abort()
      if (current !== null) close(current)
      current = null
    },
  }
}

function close(claim: Claim): void {
  if (claim.descriptor !== null) closeSync(claim.descriptor)
  claim.descriptor = null
}
