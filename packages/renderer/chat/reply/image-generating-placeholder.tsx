import { motion } from 'motion/react'
import { lazy, type Ref, Suspense } from 'react'
import { chatGeneratingImage } from '#renderer/messages/chat'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

// Only an ornament, so nothing is said where it does not load.
const DitheringSurface = lazy(() => import('./dithering-surface').catch(() => ({ default: () => null })))

export function ImageGeneratingPlaceholder({ ref }: { ref?: Ref<HTMLDivElement> }) {
  const reducedMotion = usePrefersReducedMotion()
  const away = (scale: number) => (reducedMotion ? { opacity: 0 } : { opacity: 0, scale, filter: 'blur(6px)' })
  return (
    <motion.div
      ref={ref}
      role="status"
      aria-label={chatGeneratingImage()}
      initial={away(0.96)}
      animate={{ opacity: 1, scale: 1, filter: 'blur(0px)' }}
      exit={{ ...away(0.98), transition: { duration: reducedMotion ? 0.15 : 0.25 } }}
      className="relative aspect-video max-w-130 overflow-hidden rounded-[12px] bg-muted"
    >
      <Suspense>
        <DitheringSurface />
      </Suspense>
      <span className="ai-noise absolute inset-0 opacity-[0.035] dark:opacity-5" />
      <span className="absolute inset-0 bg-radial from-white/20 to-transparent to-70% dark:from-white/6" />
      <span className="absolute bottom-3 left-3 flex items-center gap-2 rounded-full bg-popover px-2.5 py-1 text-xs shadow-card">
        <span className="size-1.5 rounded-full bg-brand motion-safe:animate-pulse" />
        {chatGeneratingImage()}
      </span>
    </motion.div>
  )
}
