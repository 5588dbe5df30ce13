/*
 * Describes the assistant's screens (chat, schedules, skills, connectors) as data: a route and the
 * backend answers for its empty and full states. Small builders fill in the fields that every
 * sample shares, and the sample lists override what differs. Further helpers wrap those lists in
 * `answer` calls, one for each backend function the screen is given data for. The exported table
 * at the end ties routes, states and answers together, so the ids in the samples must agree with
 * the routes.
 */
import { listSchedules, SCHEDULE_STATUS, type ScheduledTask } from '#shared/backend-api/agent-schedules'
import {
  type AgentHistoryMessage,
  getScheduleSuggestedQueries,
  getSessionDetail,
  listSessions,
  type SessionSummary,
} from '#shared/backend-api/agent-sessions'
import { type AgentSkill, listSkills } from '#shared/backend-api/agent-skills'
import { listCustomConnectors, listMcpApps, type McpApp } from '#shared/backend-api/connectors'
import { answer, type KitScreen } from './scene'

/**
 * The defaults come first and `fields` last, so a caller's value wins. The type demands id and
 * title, which have no default here. A field passed explicitly as undefined would also replace its
 * default.
 */
const session = (fields: Partial<SessionSummary> & Pick<SessionSummary, 'id' | 'title'>): SessionSummary => ({
  isPinned: false,
  isDeleted: false,
  noteId: null,
  state: 'read',
  updateTime: '2026-05-20T07:00:00Z',
  ...fields,
})

/**
 * The first id is the one in the chat route. The second session is older, 11 May against the
 * default of 20 May, and is already read.
 */
const SESSIONS = [
  session({ id: 'rooms', title: 'An order for the exhibition rooms', state: 'unread' }),
  session({ id: 'watering', title: 'Watering plan for August', updateTime: '2026-05-11T07:00:00Z' }),
]

const message = (fields: Pick<AgentHistoryMessage, 'id' | 'role' | 'content'>): AgentHistoryMessage => ({
  type: 'text',
  state: 'done',
  create_time: '2026-05-20T07:00:00Z',
  ...fields,
})

/**
 * Markdown with a table, a numbered list and bold text, so that one reply exercises several kinds
 * of formatting.
 */
const REPLY = `Begin with the water, and end with the ledger:

| Room | What it shows |
|---|---|
| Gate room | The pond fills by itself |
| Stone floor | Why they ground at night |

1. Put the **model** where people wait.
2. Let them hear the lock keeper before they read him.`

/**
 * The number of messages also decides the session list: with none the list is empty, with two it
 * holds both SESSIONS. The session detail stays 'rooms' in either case, because the route opens
 * that chat.
 */
const chatOf = (messages: AgentHistoryMessage[]) => ({
  backend: [
    answer(getSessionDetail, {
      session: {
        id: 'rooms',
        title: 'An order for the exhibition rooms',
        model_name: '',
        create_time: '',
        state: 'read',
      },
      messages,
    }),
    answer(listSessions, { items: messages.length > 0 ? SESSIONS : [] }),
  ],
})

const QUERIES = [
  { query: 'What is still open this week?', detail: 'Summarise my notes', queryId: 'open' },
  { query: 'Draft an invitation to the opening', detail: 'Use the running order', queryId: 'invitation' },
]

/**
 * The rule and the next run describe the same moment. It repeats daily at 19:00 in Oslo, which is
 * two hours ahead of UTC in May, hence 17:00Z on 20 May. Change both together.
 */
const task = (fields: Partial<ScheduledTask> & Pick<ScheduledTask, 'taskId' | 'title'>): ScheduledTask => ({
  prompt: 'Look up high and low water and say when the wheel will turn.',
  status: SCHEDULE_STATUS.active,
  channel: 'app',
  nextRunAt: '2026-05-20T17:00:00Z',
  rule: 'BEGIN:VEVENT\nDTSTART;TZID=Europe/Oslo:20260501T190000\nRRULE:FREQ=DAILY\nEND:VEVENT',
  ...fields,
})

/**
 * The suggested queries are answered even when there are no tasks, so the empty state still has
 * them.
 */
const tasksOf = (items: ScheduledTask[]) => ({
  backend: [answer(listSchedules, { items }), answer(getScheduleSuggestedQueries, { queries: QUERIES })],
})

const skill = (fields: Pick<AgentSkill, 'id' | 'name' | 'description'> & Partial<AgentSkill>): AgentSkill => ({
  icon: '',
  authorName: 'Ida Solberg',
  role: 'user',
  isEnabled: true,
  ...fields,
})

const SKILLS = [
  skill({ id: 'wall', name: 'Wall text', description: 'Writes texts of sixty words for visitors who stand.' }),
  skill({
    id: 'minutes',
    name: 'Minutes',
    description: 'Turns a recording into decisions and promises.',
    role: 'system',
  }),
]

/**
 * An app starts out not connected and without an account, so a connected sample has to set both
 * `connection` and `externalAccount`.
 */
const app = (fields: Pick<McpApp, 'provider' | 'name' | 'description'> & Partial<McpApp>): McpApp => ({
  icon: '',
  tools: [{ code: 'search', name: 'Search', description: 'Finds documents by their text.', enabled: true }],
  connection: { kind: 'not_connected' },
  externalAccount: null,
  scope: null,
  isOpen: false,
  authType: 'oauth',
  ...fields,
})

/**
 * One app for each of three connection kinds: connected, expired, and the default not_connected.
 */
const APPS = [
  app({
    provider: 'drive',
    name: 'Paper Drive',
    description: 'Reads the documents that you share with your team.',
    connection: { kind: 'connected' },
    externalAccount: 'ida.solberg@tide-mill-exhibition.example.com',
    isOpen: true,
  }),
  app({ provider: 'desk', name: 'Front Desk', description: 'Answers tickets.', connection: { kind: 'expired' } }),
  app({ provider: 'ledger', name: 'Ledger', description: 'Looks up invoices.' }),
]

/**
 * `satisfies` checks every entry against KitScreen but keeps the exact keys in the type. The
 * finished task has no RRULE, so it runs once: 17:00 in Oslo on 18 May is 15:00Z, the same as its
 * `completedAt`. Connectors come from two backend lists, and both must be empty for the empty
 * state.
 */
export const AGENT_SCREENS = {
  chat: {
    route: '/ai/rooms',
    // Shows the other chats beside it.
    press: '[role="tab"][aria-selected="false"]',
    empty: chatOf([]),
    full: chatOf([
      message({ id: 'question', role: 'user', content: 'Propose an order for the rooms.' }),
      message({ id: 'reply', role: 'assistant', content: REPLY }),
    ]),
  },
  schedules: {
    route: '/ai/scheduled',
    empty: tasksOf([]),
    full: tasksOf([
      task({ taskId: 'tides', title: 'Tides for tomorrow' }),
      task({ taskId: 'watering', title: 'Watering reminder', status: SCHEDULE_STATUS.paused, nextRunAt: null }),
      task({
        taskId: 'quotes',
        title: 'Compare the roof quotes',
        status: SCHEDULE_STATUS.finished,
        completedAt: '2026-05-18T15:00:00Z',
        nextRunAt: null,
        rule: 'BEGIN:VEVENT\nDTSTART;TZID=Europe/Oslo:20260518T170000\nEND:VEVENT',
      }),
    ]),
  },
  skills: {
    route: '/ai/skills',
    empty: { backend: [answer(listSkills, { items: [] })] },
    full: { backend: [answer(listSkills, { items: SKILLS })] },
  },
  connectors: {
    route: '/ai/connectors',
    empty: { backend: [answer(listMcpApps, []), answer(listCustomConnectors, [])] },
    full: {
      backend: [
        answer(listMcpApps, APPS),
        answer(listCustomConnectors, [
          {
            connectorId: 'harbour',
            name: 'Harbour office',
            endpoint: 'https://harbour.example.com/mcp',
            enabled: true,
            connectionStatus: 1,
            hasAccessToken: true,
            createTime: '2026-05-01T08:00:00Z',
            updateTime: '2026-05-01T08:00:00Z',
          },
        ]),
      ],
    },
  },
} satisfies Record<string, KitScreen>
