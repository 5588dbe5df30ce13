import { useRouter } from '@tanstack/react-router'
import { useLayoutEffect } from 'react'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { openMainWindowRoute } from '#renderer/shell/content-windows/content-window-store'

/** This window keeps its content. Mounted before the leave guards, so that they are not asked about such a link. */
export function LinksToMainWindow() {
  const { history } = useRouter()
  useLayoutEffect(
    () =>
      history.block({
        enableBeforeUnload: false,
        blockerFn({ currentLocation, nextLocation }) {
          if (nextLocation.pathname === currentLocation.pathname || currentAccessToken() === '') return false
          void openMainWindowRoute(nextLocation.href)
          return true
        },
      }),
    [history],
  )
  return null
}
