import { flushSync } from 'react-dom'
import { prefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import './switch-screen.css'

/** Lets the old screen fade away before the new one appears. */
export function switchScreen(change: () => void): void {
  if (prefersReducedMotion()) change()
  else document.startViewTransition(() => flushSync(change))
}
