// Browsers that still run the retired recovery worker fetch this script in its place, and it removes itself.

async function retire() {
  const names = 'caches' in self ? await caches.keys() : []
  await Promise.all(names.filter((name) => name.startsWith('recording-recovery-')).map((name) => caches.delete(name)))
  await self.registration.unregister()
}

self.addEventListener('install', () => self.skipWaiting())
self.addEventListener('activate', (event) => event.waitUntil(retire()))
