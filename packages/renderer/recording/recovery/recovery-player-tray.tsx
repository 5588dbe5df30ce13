import { motion, useIsPresent } from 'motion/react'
import { useLayoutEffect, useRef } from 'react'
import { exitTween } from '#renderer/ui/motion/presets'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { RecordingPlaybackBar } from '../player/recording-audio-player'

interface RecoveryPlayerTrayProps {
  readonly src: string
  readonly onError: () => void
}

const isUsable = (button: HTMLButtonElement) => !button.disabled && button.isConnected

/** Moves the focus from the closing tray to the button that opened it, or else to another button of its row. */
function returnFocus(tray: HTMLElement, row: Element | null): void {
  const buttons = [...(row?.querySelectorAll('button') ?? [])].filter((button) => !tray.contains(button))
  const opener = buttons.find((button) => button.dataset.slot === 'recovery-preview-btn')
  const target = [...(opener ? [opener] : []), ...buttons].find(isUsable)
  if (target) target.focus()
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

export function RecoveryPlayerTray({ src, onError }: RecoveryPlayerTrayProps) {
  const isPresent = useIsPresent()
  const reducedMotion = usePrefersReducedMotion()
  const trayRef = useRef<HTMLDivElement>(null)
  const hadFocus = useRef(false)
  const away = { opacity: 0, y: reducedMotion ? 0 : -3 }

  useLayoutEffect(() => {
    const tray = trayRef.current
    if (!isPresent || tray === null) return
    const row = tray.closest('li')
    return () => {
      const hasFallen = hadFocus.current && document.activeElement === document.body
      if (hasFallen || tray.contains(document.activeElement)) returnFocus(tray, row)
    }
  }, [isPresent])

  return (
    <motion.div
      ref={trayRef}
      data-slot="recovery-player-tray"
      inert={!isPresent}
      aria-hidden={!isPresent}
      initial={away}
      animate={{ opacity: 1, y: 0, transition: { duration: reducedMotion ? 0.14 : 0.16 } }}
      exit={{ ...away, transition: exitTween }}
      className="pt-2.5"
      onFocus={() => {
        hadFocus.current = true
      }}
      onBlur={({ relatedTarget }) => {
        if (relatedTarget !== null) hadFocus.current = false
      }}
    >
      <RecordingPlaybackBar src={src} onError={onError} />
    </motion.div>
  )
}
