import { abortable } from '#shared/async/abortable'

interface Job {
  readonly result: Promise<string>
  readonly controller: AbortController
  subscribers: number
}

interface ThumbnailLoaderOptions {
  readonly maxConcurrent: number
  render(url: string, signal: AbortSignal): Promise<string>
}

const SIGNATURE_PARAMETER = /^(?:expires|signature|sign|token|policy|key-pair-id|ossaccesskeyid|(?:q|x-\w+)-.+)$/i

/** The URL without its signature, so that a renewed URL finds the same thumbnail. */
export function thumbnailKeyOf(url: string): string {
  const [path = '', query = ''] = url.split('#')[0]?.split('?') ?? []
  return [path, ...query.split('&').filter((pair) => !SIGNATURE_PARAMETER.test(pair.split('=')[0] ?? ''))]
    .join(' ')
    .trim()
}

/** Renders each file once, a few at a time and in the order of asking. A job that nobody waits for is cancelled. */
export function createThumbnailLoader({ maxConcurrent, render }: ThumbnailLoaderOptions) {
  const completed = new Map<string, string>()
  const jobs = new Map<string, Job>()
  const waiters = new Set<() => void>()
  let activeCount = 0

  async function acquireSlot(signal: AbortSignal): Promise<void> {
    if (activeCount < maxConcurrent) {
      activeCount += 1
      return
    }
    await new Promise<void>((resolve, reject) => {
      waiters.add(resolve)
      signal.addEventListener('abort', () => waiters.delete(resolve) && reject(signal.reason))
    })
  }

  function releaseSlot(): void {
    const [next] = waiters
    if (next === undefined) activeCount -= 1
    else if (waiters.delete(next)) next()
  }

  async function run(key: string, url: string, signal: AbortSignal): Promise<string> {
    await acquireSlot(signal)
    // A document that is destroyed while it loads may never answer.
    const dataUrl = await abortable(render(url, signal), signal).finally(releaseSlot)
    completed.set(key, dataUrl)
    return dataUrl
  }

  function start(key: string, url: string): Job {
    const controller = new AbortController()
    const job = { result: run(key, url, controller.signal), controller, subscribers: 0 }
    jobs.set(key, job)
    return job
  }

  return {
    readCached: (key: string) => completed.get(key),

    async load(url: string, signal: AbortSignal): Promise<string> {
      signal.throwIfAborted()
      const key = thumbnailKeyOf(url)
      const cached = completed.get(key)
      if (cached !== undefined) return cached
      const job = jobs.get(key) ?? start(key, url)
      job.subscribers += 1
      try {
        return await abortable(job.result, signal)
      } finally {
        job.subscribers -= 1
        if (job.subscribers === 0) jobs.delete(key)
        if (job.subscribers === 0 && signal.aborted)
          job.controller.abort(new DOMException('PDF preview aborted', 'AbortError'))
      }
    },
  }
}
