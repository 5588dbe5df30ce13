import { expect, test } from 'vitest'
import { SCHEDULE_STATUS } from '#shared/backend-api/agent-schedules'
import type { Account } from '../account/account-store'
import type { AgentRuns } from './agent-runs'
import { writeEvent } from './next-run'
import { runDueTasks } from './run-due-tasks'
import type { Chat, ChatTurn } from './stored-chat'

const AT_NINE = Date.parse('2025-05-14T09:00:00Z')
const { active, paused, finished } = SCHEDULE_STATUS

test('a due task runs in its chat and is planned again; a missed one only waits for its next time', () => {
  const plan = (title: string, dueMs: number, rule?: string, status: number = active) => ({
    ...{ taskId: title, title, prompt: `Do ${title}`, channel: 'app', status },
    nextRunAt: new Date(dueMs).toISOString(),
    rule: writeEvent(dueMs, { hour: 9, timeZone: 'UTC', rule }),
  })
  const schedules = [
    plan('daily', AT_NINE, 'FREQ=DAILY'),
    plan('once', AT_NINE),
    plan('paused', AT_NINE, 'FREQ=DAILY', paused),
    plan('missed', AT_NINE - 86_400_000, 'FREQ=DAILY'),
    plan('later', AT_NINE + 86_400_000),
  ]
  const account = { name: 'ida', data: { schedules, chatSessions: {} } } as unknown as Account
  const started: string[] = []
  const start = (_: Account, chat: Chat, turn: ChatTurn) => started.push(`${chat.title}: ${turn.question.content}`)
  const runs = { start } as unknown as AgentRuns
  const store = { all: () => [account].values(), save: () => {} }
  const tomorrow = new Date(AT_NINE + 86_400_000).toISOString()

  runDueTasks(store, runs, AT_NINE + 1000)
  runDueTasks(store, runs, AT_NINE + 31_000)
  expect(started).toEqual(['daily: Do daily', 'once: Do once'])
  expect(schedules.map(({ status, nextRunAt }) => [status, nextRunAt])).toEqual([
    [active, tomorrow],
    [finished, null],
    [paused, new Date(AT_NINE).toISOString()],
    [active, tomorrow],
    [active, tomorrow],
  ])
})
