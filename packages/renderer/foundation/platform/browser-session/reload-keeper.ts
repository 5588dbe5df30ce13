import { createRandomId } from '../client-id'

const SCRIPT = '/session-keeper.js'
// No page has such an address, so the worker sees no requests.
const SCOPE = '/session-keeper/'
const ANSWER_TIMEOUT_MS = 3000
const TAB_KEY = 'tessaloom.tab'

/** Names this tab; the name survives a reload, and a new tab gets another. */
function getTabId(): string {
  try {
    const id = sessionStorage.getItem(TAB_KEY) ?? createRandomId()
    sessionStorage.setItem(TAB_KEY, id)
    return id
  } catch {
    return createRandomId()
  }
}

/** Returns the token that this tab had before it was reloaded. */
export async function takeKeptToken(): Promise<string | null> {
  const registration = await navigator.serviceWorker?.getRegistration(SCOPE).catch(() => undefined)
  const worker = registration?.active
  if (!worker) return null
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = ({ data }: MessageEvent<string | null>) => resolve(data)
    setTimeout(resolve, ANSWER_TIMEOUT_MS, null)
    worker.postMessage({ tab: getTabId() }, [port2])
  })
}

/** Hands the token over when the page goes, for the next page of this tab. */
export function keepTokenDuringReloads(readToken: () => string | undefined): void {
  let registration: ServiceWorkerRegistration | undefined
  navigator.serviceWorker?.register(SCRIPT, { scope: SCOPE }).then(
    (registered) => {
      registration = registered
    },
    // Some private windows have no service workers. Reloading the only tab then ends its session.
    () => {},
  )
  addEventListener('pagehide', () => {
    const token = readToken()
    const worker = registration?.active ?? registration?.waiting ?? registration?.installing
    if (token !== undefined) worker?.postMessage({ tab: getTabId(), token })
  })
}
