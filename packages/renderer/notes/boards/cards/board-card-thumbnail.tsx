import { type ReactNode, useCallback, useState } from 'react'

interface BoardCardThumbnailProps {
  /** Empty in a list that was restored from disk, which holds no signed URLs. */
  src: string
  size: number
  /** Shown when the picture cannot be loaded. */
  fallback?: ReactNode
}

const OPACITY = { loading: 'opacity-0', cached: '', loaded: 'transition-opacity duration-control' }

/** A picture that fades in when it has loaded. Give it its URL as key. */
export function BoardCardThumbnail({ src, size, fallback }: BoardCardThumbnailProps) {
  const [state, setState] = useState<keyof typeof OPACITY | 'failed'>(src === '' ? 'failed' : 'loading')
  // A picture from the cache shows at once, so that scrolling back does not flash.
  const showIfCached = useCallback((image: HTMLImageElement | null) => {
    if (image?.complete && image.naturalWidth > 0) setState('cached')
  }, [])

  if (state === 'failed' && fallback !== undefined) return fallback
  return (
    <span aria-hidden="true" className="block shrink-0 rounded-sm bg-muted" style={{ width: size, height: size }}>
      {state !== 'failed' && (
        <img
          ref={showIfCached}
          loading="lazy"
          decoding="async"
          draggable={false}
          src={src}
          alt=""
          width={size}
          height={size}
          className={`size-full rounded-sm object-cover ${OPACITY[state]}`}
          onLoad={() => setState((current) => (current === 'loading' ? 'loaded' : current))}
          onError={() => setState('failed')}
        />
      )}
    </span>
  )
}
