/*
 * Draws a round avatar from a photo, or else from an initial on a colour or a given fallback. A
 * photo that fails to load puts its URL in a store shared by the avatars, so others with the same
 * URL switch too. Initial and default colour follow from the trimmed name alone.
 */
import type { ReactNode } from 'react'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { firstCharacterOf } from '#shared/text/cut-text'

const PALETTE = ['#5b8def', '#e0795b', '#3fae7a', '#9b6be0', '#d9a03b', '#4bb3c8', '#e06292', '#7a8699'] as const
const SIZES = { md: 'size-8 text-row', lg: 'size-12 text-lg', xl: 'size-14 text-xl' }

/** A photo that failed once is not tried again while the page lives. */
const failedPhotos = createExternalStore<ReadonlySet<string>>(new Set())

export function avatarColorOf(name: string): string {
  // `| 0` keeps the sum a 32-bit integer, which can turn negative, hence `Math.abs` below. A blank
  // name hashes as '?': 63 % 8 picks entry 7. 'Ida' gives 73350, and 73350 % 8 picks entry 6.
  const hash = (name.trim() || '?').split('').reduce((sum, unit) => (sum * 31 + unit.charCodeAt(0)) | 0, 0)
  return PALETTE[Math.abs(hash) % PALETTE.length] ?? PALETTE[0]
}

export function avatarInitialOf(name: string): string {
  return firstCharacterOf(name.trim())?.toUpperCase() ?? '?'
}

interface ContactAvatarProps {
  name: string
  photo?: string | null
  size?: keyof typeof SIZES
  /** Replaces the colour that follows from the name. */
  color?: string
  /** Shown when there is neither a photo nor a name. */
  fallback?: ReactNode
  className?: string
  fallbackClassName?: string
}

export function ContactAvatar({ name, photo, size = 'md', color, fallback, ...look }: ContactAvatarProps) {
  const url = photo?.trim() ?? ''
  // The hook has to stay in front of `&&`. With the URL test first, an avatar without a photo
  // would skip the hook and break React's rule of a constant hook order.
  const hasPhoto = !useStore(failedPhotos).has(url) && url !== ''
  // Only undefined counts as no fallback: a blank name with `fallback` null shows nothing, not
  // '?'.
  const showsInitial = name.trim() !== '' || fallback === undefined
  return (
    <span
      data-slot="avatar"
      aria-hidden="true"
      className={joinClassNames(
        'inline-flex shrink-0 overflow-hidden rounded-full select-none',
        SIZES[size],
        look.className,
      )}
    >
      {hasPhoto ? (
        <img
          data-slot="avatar-image"
          src={url}
          alt=""
          className="size-full object-cover"
          onError={() => failedPhotos.set(new Set([...failedPhotos.get(), url]))}
        />
      ) : (
        <span
          data-slot="avatar-fallback"
          style={showsInitial ? { background: color ?? avatarColorOf(name) } : undefined}
          className={joinClassNames(
            'grid size-full place-items-center',
            showsInitial && 'font-semibold text-white',
            look.fallbackClassName,
          )}
        >
          {showsInitial ? avatarInitialOf(name) : fallback}
        </span>
      )}
    </span>
  )
}
