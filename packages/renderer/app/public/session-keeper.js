// Keeps a tab's access token in memory while the tab reloads, when no page is there to do it. It is never stored.

const KEPT_FOR_MS = 30_000

/** By the tab's own secret name. */
const tokens = new Map()

async function keep(tab, token) {
  const kept = { token }
  tokens.set(tab, kept)
  await new Promise((resolve) => setTimeout(resolve, KEPT_FOR_MS))
  if (tokens.get(tab) === kept) tokens.delete(tab)
}

self.addEventListener('install', () => self.skipWaiting())
self.addEventListener('message', (event) => {
  const { tab, token } = event.data
  if (token === undefined) event.ports[0].postMessage(tokens.get(tab)?.token ?? null)
  // The browser ends a worker that waits for nothing.
  else event.waitUntil(keep(tab, token))
})
