import { useEffect } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { isContentWindowSupported, openContentWindow } from './content-window-store'
import { installContentWindowPointerHandoff } from './pointer-handoff'

/** A double click on a note or chat in one of this window's lists opens it in its own window. */
export function useDoubleClickDetach(): void {
  useEffect(() => {
    const bridge = getDesktopBridge()
    if (bridge === null || !isContentWindowSupported()) return
    return installContentWindowPointerHandoff(bridge.contentWindows.input, (target) => void openContentWindow(target))
  }, [])
}
