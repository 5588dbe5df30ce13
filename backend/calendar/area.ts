import { createRecord } from '../account/account-data'
import type { BackendArea } from '../area'
import { addEventCalls } from './event-calls'
import { generateEvents, seedCalendar } from './seed-calendar'
import type { StoredEvent } from './stored-event'
import { addTodoCalls } from './todo-calls'
import type { StoredTodo, StoredTodoGroup } from './todo-store'

declare module '../account/account-data' {
  interface AccountData {
    events: Record<string, StoredEvent>
    /** Oldest first. */
    todos: StoredTodo[]
    todoGroups: StoredTodoGroup[]
  }
}

export const calendarArea: BackendArea = {
  emptyData: () => ({ events: createRecord(), todos: [], todoGroups: [] }),
  start(services) {
    addEventCalls(services)
    addTodoCalls(services)
    return { seed: seedCalendar, generators: { events: generateEvents } }
  },
}
