import { useEffect, useEffectEvent, useRef } from 'react'
import { joinClassNames } from './join-class-names'
import { Spinner } from './spinner'

interface LoadMoreSentinelProps {
  hasNextPage: boolean
  isFetchingNextPage: boolean
  onLoadMore: () => void
  loadingLabel: string
  className?: string
}

/** The end of a list that has more: it asks for the next page shortly before it comes into view. */
export function LoadMoreSentinel({
  hasNextPage,
  isFetchingNextPage,
  onLoadMore,
  loadingLabel,
  className,
}: LoadMoreSentinelProps) {
  const rowRef = useRef<HTMLDivElement>(null)
  const isNear = useRef(false)
  const askedAtTop = useRef<number | null>(null)

  const loadMore = useEffectEvent(() => {
    if (isFetchingNextPage) return
    askedAtTop.current = rowRef.current?.offsetTop ?? null
    onLoadMore()
  })

  useEffect(() => {
    if (!hasNextPage) return
    const row = rowRef.current
    if (row === null || typeof IntersectionObserver === 'undefined') {
      loadMore()
      return
    }
    const observer = new IntersectionObserver(
      (entries) => {
        isNear.current = entries.at(-1)?.isIntersecting ?? false
        if (isNear.current) loadMore()
      },
      { rootMargin: '120px 0px' },
    )
    observer.observe(row)
    return () => observer.disconnect()
  }, [hasNextPage])

  // A short page may leave the end in view, and the observer then has nothing new to tell. A page that failed has not
  // moved the end, so it is not asked for again and again.
  useEffect(() => {
    const hasMoved = rowRef.current?.offsetTop !== askedAtTop.current
    if (hasNextPage && !isFetchingNextPage && isNear.current && hasMoved) loadMore()
  }, [hasNextPage, isFetchingNextPage])

  if (!hasNextPage) return null
  return (
    <div
      ref={rowRef}
      className={joinClassNames('flex h-8 items-center justify-center text-muted-foreground', className)}
    >
      <span
        className={joinClassNames(
          'transition-[opacity,scale,display] transition-discrete duration-enter starting:opacity-0 motion-safe:starting:scale-85',
          isFetchingNextPage ? 'flex' : 'hidden opacity-0 motion-safe:scale-85',
        )}
      >
        <Spinner aria-live="polite" aria-label={loadingLabel} className="size-3.5" />
      </span>
    </div>
  )
}
