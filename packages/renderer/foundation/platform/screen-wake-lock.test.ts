import { beforeEach, expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { createScreenWakeLock } from './screen-wake-lock'

const page = Object.assign(new EventTarget(), { visibilityState: 'visible' })
/**
 * A timer fires only after the waiting promise callbacks have run, so the code after a granted
 * request is done by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))

/** A browser that grants each request when told to. */
function openWakeLock() {
  const requests: { grant(): void }[] = []
  const locks: { released: boolean }[] = []
  const wakeLock = createScreenWakeLock({
    async requestWakeLock() {
      const granted = createDeferred<void>()
      requests.push({ grant: () => granted.resolve() })
      await granted.promise
      const lock = Object.assign(new EventTarget(), { released: false, type: 'screen' as const, onrelease: null })
      locks.push(lock)
      return Object.assign(lock, {
        async release() {
          lock.released = true
        },
      })
    },
  })
  return { ...wakeLock, requests, locks }
}

async function showPage(visibilityState: string): Promise<void> {
  page.visibilityState = visibilityState
  page.dispatchEvent(new Event('visibilitychange'))
  await settle()
}

beforeEach(() => {
  page.visibilityState = 'visible'
  vi.stubGlobal('document', page)
})

test('a lock that is granted too late is given back at once', async () => {
  const { setPreventSleep, requests, locks } = openWakeLock()
  setPreventSleep(true)
  setPreventSleep(false)
  // The second wish starts request 1 while request 0 is still open, so the late grant of request 0
  // no longer matches the current one.
  setPreventSleep(true)
  requests[0]?.grant()
  await settle()
  requests[1]?.grant()
  await settle()
  expect(locks.map(({ released }) => released)).toEqual([true, false])
})

test('the lock that the browser took from a hidden page is requested again when the page returns', async () => {
  const { setPreventSleep, dispose, requests, locks } = openWakeLock()
  setPreventSleep(true)
  requests[0]?.grant()
  await settle()
  // Sets the flag as the browser would, without a call of `release`.
  for (const lock of locks) lock.released = true
  await showPage('hidden')
  expect(requests).toHaveLength(1)
  await showPage('visible')
  expect(requests).toHaveLength(2)
  // Disposing removes the visibility listener, so the next return of the page leaves the count at
  // 2.
  dispose()
  await showPage('hidden')
  await showPage('visible')
  expect(requests).toHaveLength(2)
})
