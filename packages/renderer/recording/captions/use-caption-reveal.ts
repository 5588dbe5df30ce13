import { useEffect, useRef, useState } from 'react'
import type { CaptionSegment } from '../engine/captions/caption-segments'
import {
  advanceCaptionReveal,
  type CaptionRevealState,
  DEFAULT_REVEAL_TUNING,
  EMPTY_REVEAL,
  type SegmentReveal,
} from './caption-reveal'

function advance(state: CaptionRevealState, segments: readonly CaptionSegment[]): CaptionRevealState {
  return advanceCaptionReveal(state, { segments, nowMs: performance.now(), tuning: DEFAULT_REVEAL_TUNING })
}

/** Types out new captions at a steady pace. Those present at mount show complete. */
export function useCaptionReveal(segments: readonly CaptionSegment[]): readonly SegmentReveal[] {
  const [initial] = useState(() => advance(EMPTY_REVEAL, segments))
  const state = useRef(initial)
  // A step that only earns credit causes no render.
  const [entries, setEntries] = useState(initial.entries)

  useEffect(() => {
    // Even the first step waits for a frame: React takes a burst of immediate updates for an endless loop.
    let frame = requestAnimationFrame(step)
    function step(): void {
      state.current = advance(state.current, segments)
      setEntries(state.current.entries)
      if (state.current.pending > 0) frame = requestAnimationFrame(step)
    }
    return () => cancelAnimationFrame(frame)
  }, [segments])
  return entries
}
