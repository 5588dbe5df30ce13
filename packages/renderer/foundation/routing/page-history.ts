import { createBrowserHistory, type RouterHistory } from '@tanstack/react-router'
import { createListeners } from '#shared/state/listeners'

const blockedListeners = createListeners()
const backHandlers = new Set<() => Promise<boolean>>()

/** The window's history. It notifies listeners of blocked navigations, which the router does not report. */
export function createPageHistory(): RouterHistory {
  const history = createBrowserHistory()
  const { block } = history
  history.block = (blocker) =>
    block({
      ...blocker,
      async blockerFn(navigation) {
        const isUsedUp = navigation.action === 'BACK' && (await isBackUsedUp())
        const isBlocked = isUsedUp || (await blocker.blockerFn(navigation))
        if (isBlocked) blockedListeners.emit()
        return isBlocked
      },
    })
  return history
}

async function isBackUsedUp(): Promise<boolean> {
  for (const handle of backHandlers) if (await handle()) return true
  return false
}

export const onNavigationBlocked = blockedListeners.add

/** The handler is asked first when the user goes back. It returns true when it has closed something instead. */
export function onGoingBack(handler: () => Promise<boolean>): () => void {
  backHandlers.add(handler)
  return () => {
    backHandlers.delete(handler)
  }
}
