import { addDays, DAY_MS, localDayOf, localInstant, MINUTE_MS } from '#shared/calendar-domain/day'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { toServerEvent } from './list-days'
import { type Occurrence, occurrencesNear, type StoredEvent } from './stored-event'

/** An event may end before its reminder is sent. */
const PUNCTUAL_MS = 2 * MINUTE_MS
const REMEMBERED = 200

interface Due {
  readonly key: string
  readonly event: StoredEvent
  readonly occurrence: Occurrence
}

/** Sends each reminder once. One that was missed is sent late, unless its event is over. */
export function createReminders({ store, sockets }: Pick<BackendServices, 'store' | 'sockets'>) {
  /** Stored only with a reminder and at the end, or each tick would write to the disk. */
  const checkedUntil = new Map<string, number>()

  return {
    sendDue(nowMs = Date.now()): void {
      for (const account of store.all()) {
        // They wait for somebody who sees them.
        if (!sockets.hasPages(account.name)) continue
        const lastMs = checkedUntil.get(account.name) ?? account.data.remindedUntil
        // The clock was ahead, and nobody knows for how long.
        const sinceMs = lastMs > nowMs ? nowMs - DAY_MS : lastMs
        const { reminded } = account.data
        // After the clock was behind, the time since then comes a second time. What was sent later than now was sent too
        // early, by a clock that was ahead.
        const sent = new Set(reminded.flatMap(({ key, atMs }) => (atMs <= nowMs + PUNCTUAL_MS ? key : [])))
        const due = findDue(account, sinceMs, nowMs).filter(({ key }) => !sent.has(key))
        checkedUntil.set(account.name, nowMs)
        if (due.length === 0) continue
        account.data.remindedUntil = nowMs
        account.data.reminded = [...reminded, ...due.map(({ key }) => ({ key, atMs: nowMs }))].slice(-REMEMBERED)
        store.save()
        for (const { event, occurrence } of due) {
          sockets.sendChange(account.name, 'EVENT_REMINDER', toServerEvent(account, event, occurrence))
        }
      }
    },

    async close(): Promise<void> {
      for (const account of store.all()) {
        account.data.remindedUntil = checkedUntil.get(account.name) ?? account.data.remindedUntil
      }
    },
  }
}

function findDue({ data }: Account, sinceMs: number, nowMs: number): Due[] {
  return Object.values(data.events).flatMap((event) =>
    [...reminderMinutesOf(event)].flatMap((minutes) => {
      const aheadMs = minutes * MINUTE_MS
      const range = { from: localDayOf(sinceMs + aheadMs), to: addDays(localDayOf(nowMs + aheadMs), 1) }
      return occurrencesNear(event, range).flatMap((occurrence) => {
        const { startMs, endMs } = spanOf(occurrence)
        const dueMs = startMs - aheadMs
        const isDue = occurrence.details.reminderMinutes === minutes && sinceMs < dueMs && dueMs <= nowMs
        const isOver = endMs <= nowMs && dueMs < nowMs - PUNCTUAL_MS
        // On a journey, a whole day begins at another instant, and is the same day.
        const start = occurrence.time.allDay ? occurrence.time.startDate : startMs
        return isDue && !isOver ? [{ key: `${event.eventId} ${start} ${minutes}`, event, occurrence }] : []
      })
    }),
  )
}

/** An occurrence can have a reminder of its own. */
function reminderMinutesOf({ details, exceptions }: StoredEvent): Set<number> {
  const all = [details, ...Object.values(exceptions).map((exception) => exception.details)]
  return new Set(all.flatMap((each) => each?.reminderMinutes ?? []))
}

function spanOf({ time }: Occurrence): { startMs: number; endMs: number } {
  return time.allDay
    ? { startMs: localInstant(time.startDate), endMs: localInstant(addDays(time.endDate, 1)) }
    : { startMs: time.start, endMs: time.end }
}
