export const BULK_IO_CONCURRENCY_LIMIT = 2

export interface ConcurrencyLimiter {
  /** Waits for a slot, first come first served, and returns its release. Rejects as soon as the signal aborts. */
  acquire(signal?: AbortSignal): Promise<() => void>
  run<Value>(task: () => Promise<Value>, signal?: AbortSignal): Promise<Value>
}

export function createConcurrencyLimiter(limit: number): ConcurrencyLimiter {
  const waiters = new Set<() => void>()
  let activeCount = 0

  function takeSlot(): () => void {
    activeCount += 1
    let isReleased = false
    return () => {
      if (isReleased) return
      isReleased = true
      activeCount -= 1
      const [next] = waiters
      next?.()
    }
  }

  async function acquire(signal?: AbortSignal): Promise<() => void> {
    signal?.throwIfAborted()
    if (activeCount < limit) return takeSlot()
    return new Promise((resolve, reject) => {
      function grant(): void {
        waiters.delete(grant)
        signal?.removeEventListener('abort', giveUp)
        resolve(takeSlot())
      }
      function giveUp(): void {
        waiters.delete(grant)
        reject(signal?.reason)
      }
      waiters.add(grant)
      signal?.addEventListener('abort', giveUp, { once: true })
    })
  }

  return {
    acquire,
    async run(task, signal) {
      const release = await acquire(signal)
      try {
        return await task()
      } finally {
        release()
      }
    },
  }
}
