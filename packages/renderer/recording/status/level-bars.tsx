import { useEffect, useRef } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { mapRmsToLevel } from '#shared/audio/level'
import { recordingSourceStore } from '../engine/source-store'

const WEIGHTS = [0.3, 0.85, 0.55, 1, 0.4]
const REST_PX = 4
const RANGE_PX = 12

/** The microphone's level: red and moving while it is recorded, grey and flat otherwise. */
export function LevelBars({ isLive }: { isLive: boolean }) {
  const root = useRef<HTMLSpanElement>(null)
  const isStill = usePrefersReducedMotion()

  useEffect(() => {
    if (!isLive || isStill) return
    const bars = [...(root.current?.querySelectorAll('i') ?? [])]
    function draw(level: number): void {
      for (const [index, bar] of bars.entries()) {
        bar.style.height = `${REST_PX + 2 * Math.round((level * (WEIGHTS[index] ?? 0) * RANGE_PX) / 2)}px`
      }
    }
    let floor: number | undefined
    const unsubscribe = recordingSourceStore.getSnapshot()?.host.subscribeMeter('microphone', ({ rms }) => {
      const reading = mapRmsToLevel(rms, floor)
      floor = reading.floor
      draw(reading.level)
    })
    return () => {
      unsubscribe?.()
      draw(0)
    }
  }, [isLive, isStill])

  return (
    <span
      ref={root}
      aria-hidden="true"
      className={joinClassNames(
        'flex size-6 shrink-0 items-center justify-center gap-0.5 contain-strict',
        isLive ? 'text-recording' : 'text-input',
      )}
    >
      {WEIGHTS.map((weight) => (
        <i key={weight} className="h-1 w-[2.5px] rounded-full bg-current" />
      ))}
    </span>
  )
}
