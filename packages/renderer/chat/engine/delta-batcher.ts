import type { AgentStreamEvent } from '#renderer/data/agent/agent-stream-events'
import { MAX_STREAMED_CHARACTERS } from './pending-reply'

export interface FrameScheduler {
  scheduleFrame(callback: () => void): number
  cancelFrame(handle: number): void
}

export const displayFrames: FrameScheduler = {
  scheduleFrame: (callback) => requestAnimationFrame(callback),
  cancelFrame: (handle) => cancelAnimationFrame(handle),
}

/** Joins the text of one display frame into one event. No other event overtakes text that arrived before it. */
export function createDeltaBatcher(dispatch: (event: AgentStreamEvent) => void, frames: FrameScheduler) {
  const seenIds = new Set<string>()
  let buffer = ''
  let frame: number | null = null

  function dispose(): void {
    if (frame !== null) frames.cancelFrame(frame)
    frame = null
    buffer = ''
  }

  function flush(): void {
    const text = buffer
    dispose()
    if (text !== '') dispatch({ type: 'delta', text })
  }

  function push(event: AgentStreamEvent): void {
    if (event.type !== 'delta') {
      flush()
      dispatch(event)
    } else if (event.eventId === undefined || !seenIds.has(event.eventId)) {
      if (event.eventId !== undefined) seenIds.add(event.eventId)
      buffer = (buffer + event.text).slice(0, MAX_STREAMED_CHARACTERS)
      frame ??= frames.scheduleFrame(flush)
    }
  }

  return { push, flush, dispose }
}
