import { motion } from 'motion/react'
import type { ComponentProps } from 'react'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { spring300 } from '#renderer/ui/motion/presets'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

interface IconButtonProps extends ComponentProps<'button'> {
  label: string
  /** In pixels. The area that takes the pointer is at least 24 wide. */
  size?: number
  pressed?: boolean
}

export function IconButton({ label, size = 18, pressed, className, style, children, ...props }: IconButtonProps) {
  const reducedMotion = usePrefersReducedMotion()
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-pressed={pressed}
      title={label}
      className={joinClassNames('relative rounded-xs before:absolute before:size-6', className)}
      style={{ width: size, height: size, ...style }}
      {...props}
    >
      <motion.span
        key={String(pressed)}
        className="inline-grid place-items-center"
        initial={pressed === undefined ? false : { scale: 0.85 }}
        animate={{ scale: 1 }}
        transition={reducedMotion ? { duration: 0.01 } : spring300}
      >
        {children}
      </motion.span>
    </Button>
  )
}
