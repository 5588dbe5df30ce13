import { type RefObject, useEffect, useEffectEvent } from 'react'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'

const SKIP_SECONDS: Readonly<Record<string, number>> = { ArrowLeft: -5, ArrowRight: 5 }
const TEXT_FIELDS = 'textarea, input:not([type="range"]), [contenteditable]'

interface PlaybackKeyActions {
  onToggle(): void
  onSkip(seconds: number): void
}

/** Space plays and pauses, and the left and right arrows skip, unless the focused control uses the key itself. */
export function usePlaybackKeys(root: RefObject<HTMLElement | null>, { onToggle, onSkip }: PlaybackKeyActions): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { target, key } = event
    if (!(target instanceof Element) || event.defaultPrevented || isEscapeOwnedElsewhere()) return
    if (event.metaKey || event.ctrlKey || event.altKey || event.shiftKey || target.closest(TEXT_FIELDS)) return
    // The focus falls to an ancestor when a control is removed, or on a click on empty space.
    const pane = root.current
    if (pane === null || pane.closest('[inert]') || !(pane.contains(target) || target.contains(pane))) return

    const skip = SKIP_SECONDS[key]
    if (key === ' ' && !target.closest('button')) {
      event.preventDefault()
      if (!event.repeat) onToggle()
    } else if (skip !== undefined && !target.closest('[role="tab"], input')) {
      event.preventDefault()
      onSkip(skip)
    }
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    window.addEventListener('keydown', listener)
    return () => window.removeEventListener('keydown', listener)
  }, [])
}
