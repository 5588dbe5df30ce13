import { createRecord } from '../account/account-data'
import type { BackendArea } from '../area'
import { serveProvider } from '../outside-services/provider-consent'
import { addEventCalls } from './event-calls'
import { addExternalCalls } from './external/external-calls'
import type { ExternalEvent, StoredCalendarAccount } from './external/external-store'
import { createExternalWrites, type StoredOperation } from './external/external-writes'
import { linkCalendarAccount } from './external/seed-external'
import { createReminders } from './reminders'
import { generateEvents, seedCalendar } from './seed-calendar'
import type { StoredEvent } from './stored-event'
import { addTodoCalls } from './todo-calls'
import type { StoredTodo, StoredTodoGroup } from './todo-store'

declare module '../account/account-data' {
  interface AccountData {
    events: Record<string, StoredEvent>
    /** Until then, all reminders of events have been sent. */
    remindedUntil: number
    /** The last reminders that were sent, and when. */
    reminded: readonly { readonly key: string; readonly atMs: number }[]
    /** Oldest first. */
    todos: StoredTodo[]
    todoGroups: StoredTodoGroup[]
    /** Of other companies, linked by the user. */
    calendarAccounts: StoredCalendarAccount[]
    externalEvents: Record<string, ExternalEvent>
    calendarOperations: Record<string, StoredOperation>
  }
}

export const calendarArea: BackendArea = {
  emptyData: () => ({
    events: createRecord(),
    remindedUntil: Date.now(),
    reminded: [],
    todos: [],
    todoGroups: [],
    calendarAccounts: [],
    externalEvents: createRecord(),
    calendarOperations: createRecord(),
  }),
  start(services) {
    const writes = createExternalWrites(services)
    const reminders = createReminders(services)
    addEventCalls(services)
    addTodoCalls(services)
    addExternalCalls(services, writes)
    return {
      seed(account) {
        seedCalendar(account)
        linkCalendarAccount(account, 'google')
      },
      generators: { events: generateEvents },
      commands: { external: writes.addRule },
      outside: { google: serveProvider, outlook: serveProvider },
      tick: reminders.sendDue,
      reset: writes.reset,
      close: reminders.close,
    }
  },
}
