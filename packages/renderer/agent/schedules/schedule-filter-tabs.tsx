import { motion } from 'motion/react'
import { memo } from 'react'
import { useLocale } from '#renderer/messages/locale'
import { scheduleFilter } from '#renderer/messages/schedules'
import { spring220 } from '#renderer/ui/motion/presets'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { SCHEDULE_FILTERS, type ScheduleFilter } from './schedule-filters'

interface ScheduleFilterTabsProps {
  readonly value: ScheduleFilter
  onChange(filter: ScheduleFilter): void
}

/** Memoized, since the sliding mark measures the page whenever this renders. */
export const ScheduleFilterTabs = memo(function ScheduleFilterTabs({ value, onChange }: ScheduleFilterTabsProps) {
  useLocale()
  const reducedMotion = usePrefersReducedMotion()
  return (
    <fieldset aria-label={scheduleFilter()} className="flex flex-wrap gap-0.5">
      {SCHEDULE_FILTERS.map(({ id, label }) => (
        <button
          key={id}
          type="button"
          aria-pressed={id === value}
          className="relative isolate h-7 rounded-full px-3 text-xs font-medium text-muted-foreground outline-ring transition-colors duration-panel hover:text-foreground focus-visible:outline-2 aria-pressed:text-foreground"
          onClick={() => onChange(id)}
        >
          {id === value && (
            <motion.span
              layoutId="schedule-filter"
              transition={reducedMotion ? { duration: 0 } : spring220}
              className="absolute inset-0 -z-1 rounded-full bg-accent"
            />
          )}
          {label()}
        </button>
      ))}
    </fieldset>
  )
})
