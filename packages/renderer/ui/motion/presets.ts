import type { Transition, Variants } from 'motion/react'

const spring = (durationSeconds: number) =>
  ({ type: 'spring', duration: durationSeconds, bounce: 0 }) satisfies Transition

// The motions that screens choose from, whether or not one uses them today. The springs settle without overshoot and
// are named after their length in milliseconds.
export const spring220 = spring(0.22)
export const spring280 = spring(0.28)
export const spring300 = spring(0.3)
export const spring320 = spring(0.32)
export const spring340 = spring(0.34)
export const spring500 = spring(0.5)

export const fadeRiseHidden = { opacity: 0, y: 4 }
export const fadeRiseVariants = { hidden: fadeRiseHidden, visible: { opacity: 1, y: 0 } } satisfies Variants

export const exitTween = { duration: 0.12, ease: [0.4, 0, 1, 1] } satisfies Transition
const enterTween = { duration: 0.18, ease: [0.16, 1, 0.3, 1] } satisfies Transition
const reducedEnterTween = { duration: 0.12 } satisfies Transition

/** Props of a motion element that fades in and out inside `AnimatePresence`. */
export function fadePresence(reducedMotion: boolean) {
  return {
    initial: reducedMotion ? (false as const) : { opacity: 0 },
    animate: { opacity: 1, transition: reducedMotion ? reducedEnterTween : enterTween },
    exit: { opacity: 0, transition: exitTween },
  }
}
