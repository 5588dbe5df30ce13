import { flushSync } from 'react-dom'
import { prefersReducedMotion } from './reduced-motion'

/** Changes the screen in a view transition, or at once where the user wants less motion or the browser has none. */
export function changeScreen(change: () => void): void {
  const isAnimated = !prefersReducedMotion() && typeof document.startViewTransition === 'function'
  if (!isAnimated) change()
  // A transition that is skipped has still made the change.
  else document.startViewTransition(() => flushSync(change)).ready.catch(() => {})
}
