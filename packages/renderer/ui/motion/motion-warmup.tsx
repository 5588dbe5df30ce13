import { motion } from 'motion/react'
import { useState } from 'react'

const tween = { duration: 0.3 }
const spring = { type: 'spring', damping: 20, stiffness: 120, mass: 0.8 } as const

const ANIMATIONS = [
  { initial: { x: 100 }, animate: { x: 0 }, transition: tween },
  { initial: { opacity: 0 }, animate: { opacity: 1 }, transition: tween },
  { initial: { scale: 0.95 }, animate: { scale: 1 }, transition: tween },
  { initial: { y: 60 }, animate: { y: 0 }, transition: spring },
]

/** Runs each kind of animation once where nobody sees it, so that the first real one does not stutter. */
export function MotionWarmup() {
  const [finished, setFinished] = useState(0)
  if (finished >= ANIMATIONS.length) return null
  return (
    <div aria-hidden="true" className="pointer-events-none invisible fixed -top-[9999px] -left-[9999px] size-px">
      {ANIMATIONS.map((animation) => (
        <motion.div
          key={Object.keys(animation.initial)[0]}
          {...animation}
          onAnimationComplete={() => setFinished((count) => count + 1)}
        />
      ))}
    </div>
  )
}
