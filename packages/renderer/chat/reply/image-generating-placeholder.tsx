import { Dithering } from '@paper-design/shaders-react'
import { motion } from 'motion/react'
import { useState } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { appThemeStore } from '#renderer/foundation/theme/app-theme-store'
import { chatGeneratingImage } from '#renderer/messages/chat'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

const COLORS = {
  light: { colorBack: '#f0efed', colorFront: '#e6c3b0' },
  dark: { colorBack: '#2f2f36', colorFront: '#6b4636' },
}

function hasWebGl(): boolean {
  const context = document.createElement('canvas').getContext('webgl2')
  context?.getExtension('WEBGL_lose_context')?.loseContext()
  return context !== null
}

export default function ImageGeneratingPlaceholder() {
  const reducedMotion = usePrefersReducedMotion()
  const theme = useStore(appThemeStore)
  const isDark = theme === 'dark' || (theme !== 'light' && matchMedia('(prefers-color-scheme: dark)').matches)
  const [canShade] = useState(hasWebGl)
  return (
    <motion.div
      role="status"
      aria-label={chatGeneratingImage()}
      initial={reducedMotion ? { opacity: 0 } : { opacity: 0, scale: 0.96, filter: 'blur(6px)' }}
      animate={{ opacity: 1, scale: 1, filter: 'blur(0px)' }}
      className="relative aspect-video max-w-130 overflow-hidden rounded-[12px] bg-muted"
    >
      {canShade && (
        <Dithering
          {...COLORS[isDark ? 'dark' : 'light']}
          shape="warp"
          type="4x4"
          size={0.75}
          speed={reducedMotion ? 0 : 1}
          maxPixelCount={291_600}
          className="size-full"
        />
      )}
      <span className="absolute inset-0 bg-radial from-white/20 to-transparent to-70% dark:from-white/6" />
      <span className="absolute bottom-3 left-3 flex items-center gap-2 rounded-full bg-popover px-2.5 py-1 text-xs shadow-card">
        <span className="size-1.5 rounded-full bg-brand motion-safe:animate-pulse" />
        {chatGeneratingImage()}
      </span>
    </motion.div>
  )
}
