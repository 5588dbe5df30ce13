import type { TargetAndTransition } from 'motion/react'
import type { ResultCardPresentation } from './result-card-presentation'

const SHOWN = { opacity: 1, y: 0, scale: 1, filter: 'blur(0px)' }
// Beside a selection the card comes from near by; at the bottom it rises.
const HIDDEN = {
  beside: { opacity: 0, y: 4, scale: 0.94, filter: 'blur(3px)' },
  bottom: { opacity: 0, y: 10, scale: 0.88, filter: 'blur(4px)' },
}
// The window's whole content fades, so the card itself does not.
const LEAVING = {
  beside: { opacity: 1, y: 4, scale: 0.95, filter: 'blur(2.5px)' },
  bottom: { opacity: 1, y: 6, scale: 0.92, filter: 'blur(3px)' },
}
const ENTER = { duration: 0.26, ease: [0.16, 1, 0.3, 1] } as const
const LEAVE = { duration: 0.16, ease: [0.4, 0, 1, 1] } as const
const AT_ONCE = { duration: 0 } as const
const REDUCED = { duration: 0.12, ease: 'linear' } as const

/** Where a new card starts. */
export function hiddenCardPose(mode: ResultCardPresentation['placementMode'], reducedMotion: boolean) {
  return reducedMotion ? { opacity: 0 } : HIDDEN[mode]
}

/** Where the card is going. `isRevealed` tells whether its window is there to be seen. */
export function resultCardPose(
  { isVisible, wasRevealed, placementMode }: ResultCardPresentation,
  isRevealed: boolean,
  reducedMotion: boolean,
): TargetAndTransition {
  const isSeen = isVisible ? isRevealed : wasRevealed
  if (!isSeen) return { ...hiddenCardPose(placementMode, reducedMotion), transition: AT_ONCE }
  if (reducedMotion) return { opacity: 1, transition: REDUCED }
  return isVisible ? { ...SHOWN, transition: ENTER } : { ...LEAVING[placementMode], transition: LEAVE }
}
