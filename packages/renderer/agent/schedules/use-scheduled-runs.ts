import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { agentQueryKeys } from '#renderer/chat/engine/agent-query-keys'
import { invalidateChatLists } from '#renderer/chat/sessions/session-list-query'
import { SCHEDULE_STATUS, type ScheduledTask } from '#shared/backend-api/agent-schedules'
import { DAY_MS, MINUTE_MS } from '#shared/calendar-domain/day'
import { useSchedulesInfiniteQuery } from './schedule-queries'

/** The start of the application has more urgent things to load. */
const FIRST_LOOK_MS = 30_000
const LOOK_AFTER_MS = 3000
/** While a task that is due has not begun. */
const LOOK_AGAIN_MS = 15_000
const GIVE_UP_MS = 10 * MINUTE_MS

/** Nothing announces that a scheduled task has run, so the chats are read again when it is due. */
export function useScheduledRuns(token: string): void {
  const client = useQueryClient()
  const [isStarted, setStarted] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => {
      setStarted(true)
      // A task can have run since the start.
      void invalidateChatLists(client)
    }, FIRST_LOOK_MS)
    return () => clearTimeout(timer)
  }, [client])

  const { data, dataUpdatedAt } = useSchedulesInfiniteQuery({ token, enabled: isStarted })
  const dueAtMs = nextRunTime(data?.pages.flatMap(({ items }) => items) ?? [], dataUpdatedAt)
  useEffect(() => {
    if (dueAtMs === undefined) return
    async function look(): Promise<void> {
      // With the next run's time, the list also tells that this run has begun.
      await client.invalidateQueries({ queryKey: agentQueryKeys.schedulesRoot() })
      void client.invalidateQueries({ queryKey: agentQueryKeys.sessionDetailRoot() }, { cancelRefetch: false })
      await invalidateChatLists(client)
    }
    const delayMs = dueAtMs < dataUpdatedAt ? LOOK_AGAIN_MS : dueAtMs + LOOK_AFTER_MS - Date.now()
    // A timer of more than 24 days would fire at once.
    const timer = setTimeout(() => void look(), Math.min(DAY_MS, delayMs))
    return () => clearTimeout(timer)
  }, [client, dueAtMs, dataUpdatedAt])
}

function nextRunTime(tasks: readonly ScheduledTask[], nowMs: number): number | undefined {
  const times = tasks
    .filter(({ status }) => status === SCHEDULE_STATUS.active)
    .map(({ nextRunAt }) => Date.parse(nextRunAt ?? ''))
    .filter((atMs) => atMs > nowMs - GIVE_UP_MS)
  return times.length === 0 ? undefined : Math.min(...times)
}
