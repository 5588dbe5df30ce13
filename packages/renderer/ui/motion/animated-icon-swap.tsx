import { AnimatePresence, motion } from 'motion/react'
import type { ReactNode } from 'react'
import { joinClassNames } from '../join-class-names'
import { spring300 } from './presets'
import { usePrefersReducedMotion } from './reduced-motion'

const SHOWN = { opacity: 1, scale: 1, filter: 'blur(0px)' }
const HIDDEN = { opacity: 0, scale: 0.25, filter: 'blur(4px)' }

interface AnimatedIconSwapProps {
  /** Names the icon that is shown; a new key swaps the icons. */
  swapKey: string
  children: ReactNode
  className?: string
}

/** An icon that animates into the next one in the same place. */
export function AnimatedIconSwap({ swapKey, children, className }: AnimatedIconSwapProps) {
  const reducedMotion = usePrefersReducedMotion()
  return (
    <span className={joinClassNames('inline-grid place-items-center', className)}>
      <AnimatePresence initial={false}>
        <motion.span
          key={swapKey}
          className="col-start-1 row-start-1 inline-grid place-items-center"
          initial={HIDDEN}
          animate={SHOWN}
          exit={HIDDEN}
          transition={reducedMotion ? { duration: 0 } : spring300}
        >
          {children}
        </motion.span>
      </AnimatePresence>
    </span>
  )
}
