import { createRandomId } from '../client-id'

declare global {
  interface WorkerOptions {
    /** Lets a shared worker outlive its last page by some seconds. */
    extendedLifetime?: boolean
  }
}

const TAB_KEY = 'tessaloom.tab'

/** Names this tab; the name survives a reload, and a new tab gets another. */
export function getTabId(): string {
  try {
    const id = sessionStorage.getItem(TAB_KEY) ?? createRandomId()
    sessionStorage.setItem(TAB_KEY, id)
    return id
  } catch {
    return createRandomId()
  }
}

/** What a tab tells the worker: that it uses a token, or that the session of a token is over. */
export type KeeperMessage = { readonly tab: string; readonly token: string } | { readonly ended: string }

let port: MessagePort | undefined

/** Without shared workers, a reload of the only tab ends its session. */
export function startReloadKeeper(): MessagePort | undefined {
  if (typeof SharedWorker === 'undefined') return undefined
  port ??= new SharedWorker(new URL('./reload-keeper.worker.ts', import.meta.url), {
    type: 'module',
    extendedLifetime: true,
  }).port
  return port
}

export function tellReloadKeeper(message: KeeperMessage): void {
  startReloadKeeper()?.postMessage(message)
}
