import { useEffect, useEffectEvent, useState } from 'react'

const MIN_CHARACTERS_PER_SECOND = 80
/** The time in which a backlog is worked off: while more is coming, and at the end. */
const CATCH_UP_SECONDS = { streaming: 0.25, done: 0.08 }
/** Each step parses and lays out the text again, and thirty steps a second already look even. */
const STEP_MS = 30

/** Lets streamed text appear at an even pace instead of in the bursts of the network. */
export function useSmoothReveal(text: string, { done }: { done: boolean }): string {
  /** Null while the whole text is shown. */
  const [revealed, setRevealed] = useState(done ? null : text.length)
  if (revealed === null && !done) setRevealed(text.length)
  if (revealed !== null && done && revealed >= text.length) setRevealed(null)

  const revealMore = useEffectEvent((seconds: number) =>
    setRevealed((count) => (count === null ? null : advance(count, { length: text.length, done }, seconds))),
  )

  const isBehind = revealed !== null && revealed < text.length
  useEffect(() => {
    if (!isBehind) return
    let lastStepMs = performance.now() - STEP_MS / 2
    let frame = requestAnimationFrame(function step(nowMs) {
      frame = requestAnimationFrame(step)
      const seconds = (nowMs - lastStepMs) / 1000
      if (seconds * 1000 < STEP_MS) return
      lastStepMs = nowMs
      revealMore(seconds)
    })
    return () => cancelAnimationFrame(frame)
  }, [isBehind])

  // Never between the two halves of a surrogate pair.
  return isBehind ? text.slice(0, revealed + (/[\ud800-\udbff]/.test(text[revealed - 1] ?? '') ? 1 : 0)) : text
}

function advance(count: number, { length, done }: { length: number; done: boolean }, seconds: number): number {
  const pace = Math.max(MIN_CHARACTERS_PER_SECOND, (length - count) / CATCH_UP_SECONDS[done ? 'done' : 'streaming'])
  return Math.min(length, count + Math.ceil(pace * seconds))
}
