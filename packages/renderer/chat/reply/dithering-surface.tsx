import { Dithering } from '@paper-design/shaders-react'
import { useState } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { appThemeStore } from '#renderer/foundation/theme/app-theme-store'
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

export default function DitheringSurface() {
  const reducedMotion = usePrefersReducedMotion()
  const theme = useStore(appThemeStore)
  const isDark = theme === 'dark' || (theme !== 'light' && matchMedia('(prefers-color-scheme: dark)').matches)
  const [canShade] = useState(hasWebGl)
  if (!canShade) return null
  return (
    <Dithering
      {...COLORS[isDark ? 'dark' : 'light']}
      shape="warp"
      type="4x4"
      size={0.75}
      speed={reducedMotion ? 0 : 1}
      maxPixelCount={291_600}
      className="size-full"
    />
  )
}
