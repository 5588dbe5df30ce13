import { useContext, useLayoutEffect, useRef } from 'react'
import type { WindowDropTarget } from './drop-targets'
import { WindowFileDropContext } from './window-file-drop-context'

/** Makes an element take dropped files while the caller is mounted. The record may be new on every render. */
export function useWindowDropTarget(target: WindowDropTarget): void {
  const tracker = useContext(WindowFileDropContext)?.tracker
  const { id, ref, priority, enabled } = target
  const latest = useRef(target)

  useLayoutEffect(() => {
    latest.current = target
  })
  useLayoutEffect(
    () =>
      tracker?.registerTarget({
        id,
        ref,
        priority,
        enabled,
        resolveIntent: () => latest.current.resolveIntent(),
        onFilesAccepted: (files) => latest.current.onFilesAccepted?.(files),
        getOverlaySpec: () => latest.current.getOverlaySpec(),
      }),
    [tracker, id, ref, priority, enabled],
  )
}
