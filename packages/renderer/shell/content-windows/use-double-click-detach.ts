import { type AnyRouter, useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { isContentWindowSupported, openContentWindow } from './content-window-store'
import { installContentWindowPointerHandoff } from './pointer-handoff'

/** A double click on a note or chat in one of this window's lists opens it in its own window. */
export function useDoubleClickDetach(): void {
  const router = useRouter()
  useEffect(() => {
    const bridge = getDesktopBridge()
    if (bridge === null || !isContentWindowSupported()) return
    return installContentWindowPointerHandoff(bridge.contentWindows.input, (target) =>
      afterNavigation(router, () => void openContentWindow(target)),
    )
  }, [router])
}

/** The first click may still be loading its page. A page that appears during the move would call the move off. */
function afterNavigation(router: AnyRouter, run: () => void): void {
  if (router.state.status === 'idle') {
    run()
    return
  }
  const unsubscribe = router.subscribe('onResolved', () => {
    unsubscribe()
    run()
  })
}
