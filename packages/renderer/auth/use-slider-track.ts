import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react'
import type { CaptchaSubmission, CaptchaTrackPoint } from './captcha-repo'

const KEY_STEP = 4

interface SliderTrackOptions {
  /** How far the piece can go, in pixels. */
  readonly maxLeft: number
  readonly disabled: boolean
  readonly onComplete: (submission: CaptchaSubmission) => void
}

interface Drag {
  readonly startTime: number
  readonly startLeft: number
  /** Where the pointer went down; null with the arrow keys, when a passing pointer means nothing. */
  readonly startX: number | null
  readonly trackList: CaptchaTrackPoint[]
}

/** Follows the piece from the moment it is taken until it is let go, by pointer or with the arrow keys and Enter. */
export function useSliderTrack({ maxLeft, disabled, onComplete }: SliderTrackOptions) {
  const [left, setLeft] = useState(0)
  const drag = useRef<Drag | null>(null)

  function begin(startX: number | null): Drag {
    const startTime = Date.now()
    drag.current = { startTime, startLeft: left, startX, trackList: [{ x: left, y: 0, t: 0, type: 'down' }] }
    return drag.current
  }

  function record({ startTime, trackList }: Drag, nextLeft: number, type: 'move' | 'up'): number {
    const x = Math.min(Math.max(nextLeft, 0), maxLeft)
    trackList.push({ x, y: 0, t: Date.now() - startTime, type })
    setLeft(x)
    return x
  }

  function complete(current: Drag, nextLeft: number): void {
    const finalLeft = record(current, nextLeft, 'up')
    drag.current = null
    const { startTime, trackList } = current
    onComplete({ left: finalLeft, startTime, stopTime: Date.now(), trackList })
  }

  function reset(): void {
    drag.current = null
    setLeft(0)
  }

  function followPointer(event: PointerEvent, step: (current: Drag, nextLeft: number) => void): void {
    const current = drag.current
    if (current !== null && current.startX !== null) step(current, current.startLeft + event.clientX - current.startX)
  }

  return {
    left,
    handlers: {
      onPointerDown(event: PointerEvent<HTMLElement>) {
        if (disabled || event.button !== 0) return
        // The pointer may leave the handle while it drags.
        event.currentTarget.setPointerCapture(event.pointerId)
        begin(event.clientX)
      },
      onPointerMove: (event: PointerEvent) =>
        followPointer(event, (current, nextLeft) => record(current, nextLeft, 'move')),
      onPointerUp: (event: PointerEvent) => followPointer(event, complete),
      onPointerCancel: reset,
      onKeyDown(event: KeyboardEvent) {
        if (disabled) return
        if (event.key === 'ArrowRight') record(drag.current ?? begin(null), left + KEY_STEP, 'move')
        else if (event.key === 'ArrowLeft') record(drag.current ?? begin(null), left - KEY_STEP, 'move')
        else if (event.key === 'Enter' && drag.current !== null) complete(drag.current, left)
        else return
        event.preventDefault()
      },
    },
  }
}
