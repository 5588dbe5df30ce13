import { Avatar } from '@base-ui/react/avatar'
import type { CSSProperties } from 'react'
import { firstCharacterOf } from '#shared/text/cut-text'
import { joinClassNames } from './join-class-names'
import { Skeleton } from './skeleton'

interface UserAvatarProps {
  /** Address of the picture; without one, or if it does not load, the initial of `alt` is shown. */
  src?: string | null
  /** The person's name. */
  alt: string
  isLoading?: boolean
  size?: number
  className?: string
}

/** The round picture of a person. */
export function UserAvatar({ src, alt, isLoading = false, size = 24, className }: UserAvatarProps) {
  const style: CSSProperties = { width: size, height: size, fontSize: Math.round(size * 0.45) }
  if (isLoading) return <Skeleton className={joinClassNames('shrink-0 rounded-full', className)} style={style} />

  const initial = firstCharacterOf(alt.trim()) ?? '?'
  return (
    <Avatar.Root
      data-slot="user-avatar"
      role="img"
      aria-label={alt}
      style={style}
      className={joinClassNames(
        'inline-grid shrink-0 place-items-center overflow-hidden rounded-full bg-primary leading-none font-semibold text-primary-foreground select-none',
        className,
      )}
    >
      {src && <Avatar.Image src={src} alt="" className="size-full object-cover" />}
      <Avatar.Fallback aria-hidden="true">{initial.toLocaleUpperCase()}</Avatar.Fallback>
    </Avatar.Root>
  )
}
