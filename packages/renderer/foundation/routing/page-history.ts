import { createBrowserHistory, type RouterHistory } from '@tanstack/react-router'

const blockedListeners = new Set<() => void>()

/** The window's history. It notifies listeners of blocked navigations, which the router does not report. */
export function createPageHistory(): RouterHistory {
  const history = createBrowserHistory()
  const { block } = history
  history.block = (blocker) =>
    block({
      ...blocker,
      async blockerFn(navigation) {
        const isBlocked = await blocker.blockerFn(navigation)
        if (isBlocked) for (const listener of [...blockedListeners]) listener()
        return isBlocked
      },
    })
  return history
}

export function onNavigationBlocked(listener: () => void): () => void {
  blockedListeners.add(listener)
  return () => {
    blockedListeners.delete(listener)
  }
}
