import { type ReactNode, useState } from 'react'
import { joinClassNames } from './join-class-names'

interface ResourceAvatarProps {
  name: string
  iconUrl?: string
  size?: number
  className?: string
  imageClassName?: string
  /** Shown instead of the name's first character. */
  children?: ReactNode
}

const USABLE_URL = /^(https?:\/\/|data:|blob:|\/)/

/** The picture of a named thing: its icon, or its initial while there is none. */
export function ResourceAvatar({ name, iconUrl, size = 20, className, imageClassName, children }: ResourceAvatarProps) {
  const [failedUrl, setFailedUrl] = useState<string>()
  const box = { width: size, height: size }

  if (iconUrl && USABLE_URL.test(iconUrl) && iconUrl !== failedUrl) {
    return (
      <img
        src={iconUrl}
        alt=""
        style={box}
        className={joinClassNames('shrink-0 rounded-xs object-cover', className, imageClassName)}
        onError={() => setFailedUrl(iconUrl)}
      />
    )
  }

  const [initial = '?'] = name.trim()
  return (
    <span
      aria-hidden="true"
      style={{ ...box, fontSize: Math.round(size * 0.5) }}
      className={joinClassNames(
        'inline-grid shrink-0 place-items-center rounded-xs bg-muted leading-none font-medium text-muted-foreground',
        className,
      )}
    >
      {children ?? initial.toUpperCase()}
    </span>
  )
}
