import type { HTMLMotionProps } from 'motion/react'

type PresenceMotion = Pick<HTMLMotionProps<'div'>, 'initial' | 'animate' | 'exit'>

const ENTER = { duration: 0.22, ease: [0.22, 1, 0.36, 1] } as const
const EXIT = { duration: 0.1, ease: [0.4, 0, 1, 1] } as const
const REDUCED = { duration: 0.12, ease: 'linear' } as const

const SHOWN = { opacity: 1, y: 0, scale: 1, filter: 'blur(0px)' }

function presence(from: object, to: object, delay = 0): PresenceMotion {
  return {
    initial: { ...SHOWN, opacity: 0, ...from },
    animate: { ...SHOWN, transition: { ...ENTER, delay } },
    exit: { ...SHOWN, opacity: 0, ...to, transition: EXIT },
  }
}

const MOTIONS = {
  // The capsule first makes room for the words.
  outcome: presence({ y: 2, filter: 'blur(2px)' }, { y: -2, filter: 'blur(2px)' }, 0.08),
  bubble: presence({ y: 5 }, { y: 3 }),
  stage: presence({ y: 4, scale: 0.96 }, { y: 3, scale: 0.96 }),
} as const

const FADE: PresenceMotion = {
  initial: { opacity: 0 },
  animate: { opacity: 1, transition: REDUCED },
  exit: { opacity: 0, transition: REDUCED },
}

/** Enter and exit animations of a notice in the capsule, a bubble, and the tool stage pill. */
export function hudPresence(kind: keyof typeof MOTIONS, reducedMotion: boolean): PresenceMotion {
  return reducedMotion ? FADE : MOTIONS[kind]
}
