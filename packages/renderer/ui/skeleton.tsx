import type { ComponentProps } from 'react'
import { joinClassNames } from './join-class-names'

const VARIANTS = {
  pulse: 'animate-pulse bg-foreground/8 motion-reduce:animate-none',
  shimmer: 'skeleton-shimmer',
} as const

interface SkeletonProps extends ComponentProps<'div'> {
  variant?: keyof typeof VARIANTS
}

/** Holds the place of something that is still loading, in its shape. */
export function Skeleton({ variant = 'pulse', className, ...props }: SkeletonProps) {
  return (
    <div
      data-slot="skeleton"
      data-variant={variant}
      className={joinClassNames('rounded-sm', VARIANTS[variant], className)}
      {...props}
    />
  )
}
