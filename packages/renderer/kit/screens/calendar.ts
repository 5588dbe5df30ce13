import { listCalendarDays, type ServerEvent } from '#shared/backend-api/calendar'
import { listCalendarAccounts, listExternalEvents } from '#shared/backend-api/external-calendars'
import { listGroupedTodos, TODO_TYPE } from '#shared/backend-api/todos'
import { answer, type KitScreen, type Scene } from './scene'

/**
 * Without a zone suffix the text is parsed as local time, so an event at 14:00 shows at 14:00 on
 * any machine. The clock must be written as HH:MM, or the result is NaN.
 */
const at = (day: string, clock: string) => Date.parse(`${day}T${clock}:00`)

/**
 * The title doubles as the event id, so two timed events must not share one.
 */
const timed = (day: string, from: string, to: string, title: string): ServerEvent => ({
  eventId: title,
  title,
  allDay: false,
  start: at(day, from),
  end: at(day, to),
  source: 'note',
  writable: true,
  version: 1,
})

/**
 * On 19 May all three events overlap from 15:30 to 16:30. The all-day birthday carries plain dates
 * instead of timestamps.
 */
const DAYS = [
  { date: '2026-05-18', events: [timed('2026-05-18', '15:00', '16:00', 'Roofer, third quote')], notes: [] },
  {
    date: '2026-05-19',
    events: [
      timed('2026-05-19', '14:00', '17:00', 'Light test'),
      timed('2026-05-19', '15:00', '16:30', 'Electrician'),
      timed('2026-05-19', '15:30', '17:30', 'Printer’s proofs'),
    ],
    notes: [{ noteId: 'interview', title: 'Interview with the lock keeper', audioDuration: 1840 }],
  },
  {
    date: '2026-05-20',
    events: [
      {
        eventId: 'birthday',
        title: 'Joost’s birthday',
        allDay: true,
        startDate: '2026-05-20',
        endDate: '2026-05-20',
        writable: true,
        version: 1,
      },
      timed('2026-05-20', '10:15', '12:00', 'Interview with the lock keeper'),
    ],
    notes: [],
  },
]

const TODOS = {
  inbox: [
    { todoId: 'joost', content: 'Call Joost', date: at('2026-05-20', '10:00'), time: '10:00' },
    { todoId: 'paint', content: 'Buy two tins of chalky green' },
    { todoId: 'projector', content: 'Return the projector', isCompleted: true },
  ],
  openGroups: [
    {
      groupId: 'opening',
      title: 'Opening night',
      noteId: 'interview',
      todos: [
        {
          todoId: 'invitation',
          content: 'Send the invitation',
          type: TODO_TYPE.priority,
          date: at('2026-05-19', '00:00'),
        },
      ],
    },
  ],
}

const FULL: Scene = {
  backend: [
    answer(listCalendarDays, { days: DAYS }),
    answer(listGroupedTodos, TODOS),
    answer(listCalendarAccounts, []),
    answer(listExternalEvents, { events: [] }),
  ],
}
const EMPTY: Scene = {
  backend: [
    answer(listCalendarDays, { days: [] }),
    answer(listGroupedTodos, {}),
    answer(listCalendarAccounts, []),
    answer(listExternalEvents, { events: [] }),
  ],
}

export const CALENDAR_SCREENS = {
  week: { route: '/calendar?view=week', empty: EMPTY, full: FULL },
  month: { route: '/calendar?view=month', empty: EMPTY, full: FULL },
} satisfies Record<string, KitScreen>
