import { useVirtualizer } from '@tanstack/react-virtual'
import { type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useLocale } from '#renderer/messages/locale'
import type { HistoryPlayer } from './history-player'
import { type EntryRetry, readEntryRetry } from './history-retries'
import { type HistoryEntry, toHistoryRows } from './history-rows'
import { useMinuteClock } from './use-minute-clock'
import { type HistoryEntryCallbacks, VoiceHistoryEntryCard } from './voice-history-entry-card'

const ESTIMATED_DAY_HEIGHT = 44
const ESTIMATED_ENTRY_HEIGHT = 88

interface VoiceHistoryListProps {
  readonly entries: readonly HistoryEntry[]
  readonly retries: ReadonlyMap<string, EntryRetry>
  readonly player: HistoryPlayer
  readonly callbacks: HistoryEntryCallbacks
  /** The element that scrolls; the list may begin further down in it. */
  readonly viewport: RefObject<HTMLElement | null>
}

/** Renders only the visible rows. */
export function VoiceHistoryList({ entries, retries, player, callbacks, viewport }: VoiceHistoryListProps) {
  const { locale } = useLocale()
  const nowMs = useMinuteClock()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the names of the days are in the page's language
  const rows = useMemo(() => toHistoryRows(entries, nowMs), [entries, nowMs, locale])
  const time = useMemo(() => new Intl.DateTimeFormat(locale, { hour: 'numeric', minute: '2-digit' }), [locale])
  const list = useRef<HTMLDivElement>(null)
  const [scrollMargin, setScrollMargin] = useState(0)

  // Content above the list may change its height.
  useLayoutEffect(() => {
    const measure = () => setScrollMargin(list.current?.offsetTop ?? 0)
    measure()
    const parent = list.current?.parentElement
    if (!parent) return
    const size = new ResizeObserver(measure)
    size.observe(parent)
    return () => size.disconnect()
  }, [])

  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => viewport.current,
    estimateSize: (index) => (rows[index]?.kind === 'day' ? ESTIMATED_DAY_HEIGHT : ESTIMATED_ENTRY_HEIGHT),
    getItemKey: (index) => rows[index]?.key ?? index,
    overscan: 6,
    scrollMargin,
  })

  return (
    <div ref={list} className="relative" style={{ height: virtualizer.getTotalSize() }}>
      {virtualizer.getVirtualItems().map(({ index, key, start }) => {
        const row = rows[index]
        if (row === undefined) return null
        return (
          <div
            key={key}
            ref={virtualizer.measureElement}
            data-index={index}
            className="absolute inset-x-0 top-0"
            style={{ transform: `translateY(${start - scrollMargin}px)` }}
          >
            {row.kind === 'day' ? (
              <h2 className="px-1 pt-5 pb-2 text-xs font-medium text-muted-foreground">{row.label}</h2>
            ) : (
              <div className="pb-2">
                <VoiceHistoryEntryCard
                  entry={row.entry}
                  time={time.format(row.entry.timestamp)}
                  retry={readEntryRetry(retries, row.entry.id)}
                  player={player}
                  callbacks={callbacks}
                />
              </div>
            )}
          </div>
        )
      })}
    </div>
  )
}
