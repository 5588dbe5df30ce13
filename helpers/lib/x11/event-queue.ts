import type { XEvent } from 'x11'
import type { Display } from './display'

export interface EventQueue {
  /** Returns the next event, including one that is already queued. Null after the timeout. */
  next(): Promise<XEvent | null>
  /** Whether an event has arrived that nobody has asked for yet. */
  hasMore(): boolean
  close(): void
}

/** Collects the events that pass the filter, from now until the timeout. */
export function collectEvents(display: Display, filter: (event: XEvent) => boolean, timeoutMs: number): EventQueue {
  const events: XEvent[] = []
  let wake = () => {}
  let isOver = false

  const off = display.onEvent((event) => {
    if (!filter(event)) return
    events.push(event)
    wake()
  })
  const timer = setTimeout(close, timeoutMs)

  function close(): void {
    isOver = true
    clearTimeout(timer)
    off()
    wake()
  }

  return {
    async next() {
      while (events.length === 0 && !isOver) {
        await new Promise<void>((resolve) => {
          wake = resolve
        })
      }
      return events.shift() ?? null
    },
    hasMore: () => events.length > 0,
    close,
  }
}
