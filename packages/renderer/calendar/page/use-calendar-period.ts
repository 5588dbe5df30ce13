import { useQueryClient } from '@tanstack/react-query'
import { useRouter, useSearch } from '@tanstack/react-router'
import { useCallback, useEffect, useMemo } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { firstDayOfWeek } from '#renderer/messages/date-texts'
import { useLocale } from '#renderer/messages/locale'
import { listDays } from '#shared/calendar-domain/day'
import { calendarViewSetting } from '../calendar-preferences'
import { type CalendarSearch, validateCalendarSearch } from '../calendar-search'
import { calendarDaysQuery } from '../data/calendar-queries'
import { type CalendarView, stepAnchor, viewRange } from '../model/calendar-view'

const PREFETCH_DELAY_MS = 400

/** The shown period, which lives in the URL, and the ways to change it. */
export function useCalendarPeriod(today: string, token: string) {
  const router = useRouter()
  const client = useQueryClient()
  const storedView = useStore(calendarViewSetting)
  const { date: anchor = today, view = storedView } = validateCalendarSearch(useSearch({ strict: false }))
  const { locale } = useLocale()
  const weekStartsOn = firstDayOfWeek(locale)
  const { from, to } = viewRange(view, anchor, weekStartsOn)
  const days = useMemo(() => listDays({ from, to }), [from, to])

  /** Starts from the latest URL, so that quick key presses add up. */
  const change = useCallback(
    (next: (current: CalendarSearch) => CalendarSearch) => {
      const { date, view: named } = validateCalendarSearch(router.latestLocation.search)
      const search = { date, view: named, ...next({ date, view: named }) }
      void router.navigate({ to: '/calendar', search, replace: true, resetScroll: false })
    },
    [router],
  )
  const goToDay = useCallback((date: string | undefined) => change(() => ({ date })), [change])

  useEffect(() => {
    const timer = setTimeout(() => {
      for (const steps of [-1, 1]) {
        void client.prefetchQuery(
          calendarDaysQuery(viewRange(view, stepAnchor(view, anchor, steps), weekStartsOn), token),
        )
      }
    }, PREFETCH_DELAY_MS)
    return () => clearTimeout(timer)
  }, [client, token, view, anchor, weekStartsOn])

  return {
    view,
    anchor,
    days,
    range: { from, to },
    goToDay,
    step: (steps: number) =>
      change((current) => ({ date: stepAnchor(current.view ?? view, current.date ?? today, steps) })),
    setView(next: CalendarView): void {
      calendarViewSetting.set(next)
      change(() => ({ view: next }))
    },
  }
}
