import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, mkdirSync, openSync, writeFileSync } from 'node:fs'
import path from 'node:path'

/** Node cannot lock files. Perl can, and belongs to both Debian and macOS. */
const PROGRAM = `
  my ($operation, $waits) = @ARGV;
  my $parent = getppid;
  open(my $file, "<&=3") or exit 2;
  until (flock($file, $operation)) {
    exit 2 unless $!{EWOULDBLOCK};
    exit 1 unless $waits && getppid == $parent;
    sleep 1;
  }`
const IS_LOCKED = 1
/** As flock(2) numbers them, without waiting. */
const OPERATIONS = { shared: 5, exclusive: 6 }

/**
 * Locks a file or folder for this process and the children that inherit the returned descriptor. The system unlocks it
 * when the last of them has ended. Returns null when another process has the lock, unless this one `waits` for it, until
 * `signal` ends that.
 */
export async function lock(file, mode, { waits = false, signal } = {}) {
  const descriptor = openSync(file, 'r')
  const locker = spawn('perl', ['-e', PROGRAM, String(OPERATIONS[mode]), waits ? '1' : ''], {
    stdio: ['ignore', 'ignore', 2, descriptor],
    signal,
  })
  // Without Perl, or where a file system has no locks, starts go on as if they were alone.
  const [status] = await once(locker, 'exit').catch(() => [])
  if (status !== IS_LOCKED && !signal?.aborted) return descriptor
  closeSync(descriptor)
  return null
}

/** Locks a file for this process alone, and writes into it who that is. */
export async function claimFile(file, owner, options) {
  mkdirSync(path.dirname(file), { recursive: true, mode: 0o700 })
  writeFileSync(file, '', { flag: 'a', mode: 0o600 })
  const claim = await lock(file, 'exclusive', options)
  if (claim !== null) writeFileSync(file, owner)
  return claim
}
