import { z } from 'zod'

/** Many look at the clock only on working days. */
const MAX_STEP_MS = 3 * 86_400_000
/** From there on, the clock must have leapt again. */
const MAX_PROOFS = 10

export const agingClockSchema = z.object({
  /** Up to when things have aged. */
  countedMs: z.number(),
  /** When the clock was first seen further on than that. */
  leapMs: z.number().nullable(),
})
export type AgingClock = Readonly<z.infer<typeof agingClockSchema>>

export const startAgingClock = (nowMs: number): AgingClock => ({ countedMs: nowMs, leapMs: null })

/**
 * For whatever is deleted when it is older than `keptMs`. Behind a leap of the clock may be a holiday, or a wrong date
 * that somebody corrects soon. So it ages nothing until the clock has gone on from there for as long as things are kept.
 */
export function followClock(clock: AgingClock, nowMs: number, keptMs: number): AgingClock {
  if (nowMs - clock.countedMs <= MAX_STEP_MS) return startAgingClock(nowMs)
  const sinceLeapMs = nowMs - (clock.leapMs ?? nowMs)
  if (sinceLeapMs < 0 || sinceLeapMs > MAX_PROOFS * keptMs) return { ...clock, leapMs: nowMs }
  return sinceLeapMs < keptMs ? { ...clock, leapMs: nowMs - sinceLeapMs } : startAgingClock(nowMs)
}
