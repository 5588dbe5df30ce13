import { randomUUID } from 'node:crypto'
import { SCHEDULE_STATUS, type ScheduledTask } from '#shared/backend-api/agent-schedules'
import { MINUTE_MS } from '#shared/calendar-domain/day'
import type { Account, AccountStore } from '../account/account-store'
import type { AgentRuns } from './agent-runs'
import { nextRunAfter } from './next-run'
import { addTurn, createChat } from './stored-chat'

/** A task that is later than this was missed while the backend was off, and waits for its next time. */
const MAX_DELAY_MS = 10 * MINUTE_MS

/** Runs the scheduled tasks whose time has come. A task that never runs again is then finished. */
export function runDueTasks(store: Pick<AccountStore, 'all' | 'save'>, runs: AgentRuns, nowMs = Date.now()): void {
  for (const account of store.all()) {
    for (const task of account.data.schedules) {
      const dueMs = Date.parse(task.nextRunAt ?? '')
      if (task.status !== SCHEDULE_STATUS.active || !(dueMs <= nowMs)) continue
      if (nowMs - dueMs <= MAX_DELAY_MS) run(account, task, runs)
      task.nextRunAt = nextRunAfter(task.rule, nowMs)
      if (task.nextRunAt === null) {
        task.status = SCHEDULE_STATUS.finished
        task.completedAt = new Date(nowMs).toISOString()
      }
      store.save()
    }
  }
}

/** All runs of a task are in one chat. */
function run(account: Account, task: ScheduledTask, runs: AgentRuns): void {
  const chat = account.data.chatSessions[task.sessionId ?? ''] ?? createChat(account, { title: task.title })
  task.sessionId = chat.id
  const { language } = chat.turns.findLast(({ question }) => question.language !== undefined)?.question ?? {}
  const question = {
    id: randomUUID(),
    content: task.prompt,
    files: [],
    noteIds: [],
    topicIds: [],
    skillIds: [],
    language,
  }
  runs.start(account, chat, addTurn(chat, question))
}
