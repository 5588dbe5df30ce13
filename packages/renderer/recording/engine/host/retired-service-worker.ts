const SCRIPT_PATH = '/recording-recovery-sw.js'
const CACHE_PREFIX = 'recording-recovery-'

interface CleanUpOptions {
  readonly isDesktop?: boolean
  readonly serviceWorker?: Pick<ServiceWorkerContainer, 'getRegistrations'>
  readonly caches?: Pick<CacheStorage, 'keys' | 'delete'>
}

function isRetired({ active, waiting, installing }: ServiceWorkerRegistration): boolean {
  return [active, waiting, installing].some((worker) => {
    if (!worker) return false
    const { scriptURL } = worker
    return URL.canParse(scriptURL) ? new URL(scriptURL).pathname === SCRIPT_PATH : scriptURL.endsWith(SCRIPT_PATH)
  })
}

/** Earlier versions recovered recordings in a service worker, which browsers keep until somebody removes it. */
export async function unregisterRecordingRecoveryServiceWorker({
  isDesktop = true,
  serviceWorker = navigator.serviceWorker,
  caches = globalThis.caches,
}: CleanUpOptions = {}): Promise<void> {
  if (isDesktop) return
  const registrations = (await serviceWorker?.getRegistrations?.()) ?? []
  await Promise.all(registrations.filter(isRetired).map((registration) => registration.unregister()))
  const names = (await caches?.keys?.()) ?? []
  await Promise.all(names.filter((name) => name.startsWith(CACHE_PREFIX)).map((name) => caches.delete(name)))
}
