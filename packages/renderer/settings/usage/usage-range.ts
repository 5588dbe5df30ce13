import type { CallBody } from '#shared/backend-api/call'
import type { getUsageDetail } from '#shared/backend-api/usage'
import { addDays, localDayOf, localInstant } from '#shared/calendar-domain/day'

export const RANGE_PRESETS = ['week', 'month', 'quarter', 'all'] as const
export type RangePreset = (typeof RANGE_PRESETS)[number]

/** Days are "YYYY-MM-DD", in the device's time zone; both are included. */
export type UsageRange =
  | { readonly kind: 'preset'; readonly preset: RangePreset }
  | { readonly kind: 'days'; readonly from: string; readonly to: string }

export type UsageBounds = CallBody<typeof getUsageDetail>['bounds']

const PRESET_DAYS = { week: 7, month: 30, quarter: 90 }

/** Today counts as a day of its own, so the bounds stay the same until midnight. */
export function boundsOf(range: UsageRange, now: Date): UsageBounds {
  if (range.kind === 'days') return { from: localInstant(range.from), to: localInstant(addDays(range.to, 1)) }
  if (range.preset === 'all') return {}
  return { from: localInstant(addDays(localDayOf(now), 1 - PRESET_DAYS[range.preset])) }
}

/** Whether entries of another year can be among them. */
export function spansOtherYears(range: UsageRange, now: Date): boolean {
  const { from = 0 } = boundsOf(range, now)
  return new Date(from).getFullYear() !== now.getFullYear()
}
