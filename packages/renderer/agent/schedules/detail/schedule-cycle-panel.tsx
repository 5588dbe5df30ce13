import { AnimatePresence, motion, type Transition } from 'motion/react'
import { type ReactNode, useRef } from 'react'
import { useMeasured } from '#renderer/calendar/grid/use-measured'

interface ScheduleCyclePanelProps {
  readonly frequency: string
  readonly reducedMotion: boolean
  /** The frequency's fields. */
  readonly children: ReactNode
}

const HEIGHT: Transition = { duration: 0.2 }

/** Grows and shrinks with the fields, which fade when the frequency changes. */
export function ScheduleCyclePanel({ frequency, reducedMotion, children }: ScheduleCyclePanelProps) {
  const content = useRef<HTMLDivElement>(null)
  const height = useMeasured(content, (size) => size.height) ?? 'auto'
  const y = reducedMotion ? 0 : 4
  const enter = reducedMotion ? { duration: 0.1 } : { duration: 0.16, delay: 0.06 }
  return (
    <motion.div
      initial={false}
      animate={{ height }}
      transition={reducedMotion ? { duration: 0 } : HEIGHT}
      // The room for the focus ring of the fields at the edge.
      className="-m-1 overflow-clip [overflow-clip-margin:4px]"
    >
      <div ref={content} className="p-1">
        <AnimatePresence mode="wait" initial={false}>
          <motion.div
            key={frequency}
            initial={{ opacity: 0, y }}
            animate={{ opacity: 1, y: 0, transition: enter }}
            exit={{ opacity: 0, transition: { duration: reducedMotion ? 0.1 : 0.12 } }}
          >
            {children}
          </motion.div>
        </AnimatePresence>
      </div>
    </motion.div>
  )
}
