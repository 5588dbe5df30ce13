import { expect, test } from 'vitest'
import { nextRunAfter } from './next-run'
import { planTask } from './plan-task'

// A Wednesday, 14:00 in Berlin.
const NOW = Date.parse('2025-05-14T12:00:00Z')

test.each([
  ['Remind me every Monday and Thursday at 7:30 to water', 'FREQ=WEEKLY;BYDAY=MO,TH', '2025-05-15T05:30:00.000Z'],
  ['Remind me every day at 9 to plan the week', 'FREQ=DAILY', '2025-05-15T07:00:00.000Z'],
  ['Remind me every hour to stand up', 'FREQ=HOURLY', '2025-05-14T13:00:00.000Z'],
  ['Remind me every month at 6 pm to pay the rent', 'FREQ=MONTHLY;BYMONTHDAY=1', '2025-06-01T16:00:00.000Z'],
  ['Remind me tomorrow at 8 to call the lock keeper', undefined, '2025-05-15T06:00:00.000Z'],
])('%s', (question, repeat, nextRunAt) => {
  const { rule } = planTask(question, 'Europe/Berlin', NOW)
  expect([/RRULE:(.*)/.exec(rule)?.[1], nextRunAfter(rule, NOW)]).toEqual([repeat, nextRunAt])
})
