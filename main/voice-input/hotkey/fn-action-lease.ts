import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import type { HostPlatform } from '#main/lib/host-platform'
import { FN_LISTENER_BINARY } from './hotkey-protocol'

/** Where the listener notes that it has taken over the system's own action of the Fn key. */
function defaultFnActionLeasePath(home = homedir()): string {
  return path.join(home, 'Library', 'Application Support', 'tessaLoom', 'fn-key-action-lease.json')
}

export interface FnActionLeaseOptions {
  readonly platform: HostPlatform
  readonly leasePath?: string
  resolveDarwinHelperBinaryPath(binaryName: string): string | null
}

/**
 * A killed listener could not restore the system's Fn action. This starts a new one to do so, without waiting or
 * checking the result: the next start tries again.
 */
export function restoreOrphanedFnActionLeaseIfNeeded(options: FnActionLeaseOptions): void {
  const { platform, leasePath = defaultFnActionLeasePath() } = options
  if (platform.os !== 'mac' || !existsSync(leasePath)) return
  const binaryPath = options.resolveDarwinHelperBinaryPath(FN_LISTENER_BINARY)
  if (binaryPath === null) return
  try {
    const args = ['--restore-fn-lease-if-orphaned', '--fn-lease-path', leasePath]
    spawn(binaryPath, args, { stdio: 'ignore' })
      .on('error', () => {})
      .unref()
  } catch {
    // As above.
  }
}
