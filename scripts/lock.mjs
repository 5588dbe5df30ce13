import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, openSync } from 'node:fs'

/** Node cannot lock files. Perl can, and belongs to both Debian and macOS. */
const PROGRAM = 'open(my $file, "<&=3") or exit 2; exit(flock($file, $ARGV[0]) ? 0 : $!{EWOULDBLOCK} ? 1 : 2)'
const IS_LOCKED = 1
/** As flock(2) numbers them. */
const MODES = { shared: 1, exclusive: 2 }
const AT_ONCE = 4

/**
 * Locks a file or folder for this process and the children that inherit the returned descriptor. The system unlocks it
 * when the last of them has ended. Returns null when another process has the lock, unless this one `waits` for it.
 */
export async function lock(file, mode, { waits = false } = {}) {
  const descriptor = openSync(file, 'r')
  const operation = MODES[mode] + (waits ? 0 : AT_ONCE)
  const locker = spawn('perl', ['-e', PROGRAM, String(operation)], { stdio: ['ignore', 'ignore', 2, descriptor] })
  // Without Perl, or where a file system has no locks, starts go on as if they were alone.
  const [status] = await once(locker, 'exit').catch(() => [])
  if (status !== IS_LOCKED) return descriptor
  closeSync(descriptor)
  return null
}
