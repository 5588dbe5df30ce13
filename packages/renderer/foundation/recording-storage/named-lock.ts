export const LOCK_WAIT_MS = 2500

/** Every lock of the recording storage. */
const PREFIX = 'tessaloom:recording:'

export const lockNameOf = (key: string) => PREFIX + key

interface LockOptions {
  /** How long to wait for the lock. Work that has begun is never interrupted. */
  readonly waitMs?: number
  readonly kind?: 'Web Lock' | 'OPFS path lock'
}

/** Runs the work while no other page or worker of this origin holds the lock. */
export async function withExclusiveNamedLock<Value>(
  name: string,
  work: () => Promise<Value>,
  { waitMs = LOCK_WAIT_MS, kind = 'Web Lock' }: LockOptions = {},
): Promise<Value> {
  const waiting = new AbortController()
  const timer = setTimeout(() => {
    waiting.abort(new DOMException(`Timed out waiting for exclusive ${kind}: ${name}`, 'NotReadableError'))
  }, waitMs)
  try {
    return await navigator.locks.request(name, { signal: waiting.signal }, () => {
      clearTimeout(timer)
      return work()
    })
  } finally {
    clearTimeout(timer)
  }
}
