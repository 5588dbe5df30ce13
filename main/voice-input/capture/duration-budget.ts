import {
  clampPcmChunkByteLength,
  computeDurationBudgetPlan,
  type DurationBudgetPlan,
  parseDictationMaxDurationSeconds,
  resolveEffectiveDurationLimitSeconds,
} from '../speech/duration-limit'

type BudgetEvent =
  | { readonly type: 'warning'; readonly remainingSeconds: number }
  | { readonly type: 'limit'; readonly maxDurationSeconds: number }

/** The remaining duration of one take. The limit may change while recording. */
export interface DurationBudget {
  /** Returns false when the value is not a limit; the current one then stays. */
  setConfigLimit(value: unknown): boolean
  setSessionLimit(value: unknown): boolean
  /** Providers other than the backend set none. */
  lift(): void
  /** Once the limit was reached nothing more is accepted. */
  isSpent(): boolean
  clamp(chunkBytes: number, acceptedBytes: number): number
  /** Each event comes once; after the limit there is no warning. */
  check(acceptedBytes: number): BudgetEvent | null
}

export function createDurationBudget(): DurationBudget {
  let configLimit: number | null = null
  let sessionLimit: number | null = null
  let plan: DurationBudgetPlan | null = null
  let hasWarned = false
  let isSpent = false

  function replan(): void {
    plan = computeDurationBudgetPlan(resolveEffectiveDurationLimitSeconds(sessionLimit, configLimit))
  }

  return {
    setConfigLimit(value) {
      const seconds = parseDictationMaxDurationSeconds(value)
      if (seconds === null) return false
      configLimit = seconds
      replan()
      return true
    },
    setSessionLimit(value) {
      const seconds = parseDictationMaxDurationSeconds(value)
      if (seconds === null) return false
      sessionLimit = seconds
      replan()
      return true
    },
    lift() {
      configLimit = sessionLimit = plan = null
    },
    isSpent: () => isSpent,
    clamp: (chunkBytes, acceptedBytes) =>
      plan === null ? chunkBytes : clampPcmChunkByteLength(chunkBytes, acceptedBytes, plan.safeStopBytes),
    check(acceptedBytes) {
      if (plan === null || isSpent) return null
      if (acceptedBytes >= plan.safeStopBytes) {
        isSpent = true
        return { type: 'limit', maxDurationSeconds: plan.maxDurationSeconds }
      }
      if (hasWarned || plan.warning === undefined || acceptedBytes < plan.warning.triggerBytes) return null
      hasWarned = true
      return { type: 'warning', remainingSeconds: plan.warning.leadSeconds }
    },
  }
}
