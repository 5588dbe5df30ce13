import { randomUUID } from 'node:crypto'
import type { IncomingHttpHeaders } from 'node:http'
import {
  type AgentEventName,
  type agentEvents,
  cancelAgentChat,
  editAgentMessage,
  resumeAgentChat,
  retryAgentMessage,
  streamAgentChat,
} from '#shared/backend-api/agent-chat'
import type { CallBody } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'
import type { Account } from '../account/account-store'
import type { CallRoutes, CallStream } from '../http/call-routes'
import { ApiRefusal, HttpRefusal } from '../http/refusals'
import type { AgentFrame, AgentRuns, Run } from './agent-runs'
import { addTurn, type Chat, type ChatQuestion, createChat, requireChat, requireShownTurn } from './stored-chat'

const TERMINAL_EVENTS: readonly string[] = ['done', 'aborted', 'error'] satisfies AgentEventName[]

export function addAgentCalls(routes: CallRoutes, runs: AgentRuns): void {
  /** When two windows ask at the same moment, the first answer goes on. */
  function requireFree(account: Account, chat: Chat): Chat {
    if (runs.findActive(account, chat.id) !== undefined) throw new ApiRefusal(API_CODE.sessionLocked)
    return chat
  }

  routes.stream(streamAgentChat, ({ account, body, locale }, open) => {
    // A question that is resent because its reply was lost does not start a second run.
    const known = runs.find(account, body.message_id)
    if (known !== undefined) return follow(known, open())
    const chat =
      body.session_id === undefined
        ? createChat(account, { noteId: body.note_id ?? null })
        : requireFree(account, requireChat(account, body.session_id))
    chat.tier = body.tier ?? chat.tier
    const { skills: skillIds, timezone: timeZone } = body
    const question = toQuestion(body.message_id, body, { skillIds, timeZone, language: locale })
    follow(runs.start(account, chat, addTurn(chat, question)), open())
  })

  routes.stream(editAgentMessage, ({ account, body, headers }, open) => {
    const chat = requireFree(account, requireChat(account, body.session_id))
    const edited = requireShownTurn(chat, body.message_id)
    const question = toQuestion(randomUUID(), body, askAgain(edited.question, headers))
    follow(runs.start(account, chat, addTurn(chat, question, edited)), open())
  })

  routes.stream(retryAgentMessage, ({ account, body, headers }, open) => {
    const chat = requireFree(account, requireChat(account, body.session_id))
    const earlier = requireShownTurn(chat, body.message_id)
    follow(runs.start(account, chat, addTurn(chat, askAgain(earlier.question, headers), earlier)), open())
  })

  routes.stream(resumeAgentChat, ({ account, query }, open) => {
    const { id } = requireChat(account, query.session_id)
    const run = runs.findActive(account, id)
    const stream = open()
    if (run === undefined) {
      stream.send('stream_end', {})
      stream.end()
    } else {
      follow(run, stream, () => stream.send('replay_done', {}, null))
    }
  })

  routes.answer(cancelAgentChat, ({ account, body }) => {
    const run = runs.find(account, body.message_id)
    if (run === undefined || run.isOver) throw new HttpRefusal(404, 'No run answers this message')
    runs.cancel(run)
  })
}

/** Streams the run from its first event to its end. */
function follow(run: Run, stream: CallStream<typeof agentEvents>, onReplayed?: () => void): void {
  function forward({ id, event, data }: AgentFrame): void {
    stream.send(event, data as never, id)
    if (TERMINAL_EVENTS.includes(event)) stream.end()
  }
  for (const frame of run.frames) forward(frame)
  onReplayed?.()
  run.followers.add(forward)
  stream.signal.addEventListener('abort', () => run.followers.delete(forward))
}

/** The user may have travelled since, and means the clock of today's place. */
function askAgain(question: ChatQuestion, headers: IncomingHttpHeaders): ChatQuestion {
  return { ...question, timeZone: headers['x-timezone']?.toString() ?? question.timeZone }
}

function toQuestion(
  id: string,
  {
    query: content,
    attachments = [],
    note_ids = [],
    topic_ids = [],
  }: Omit<CallBody<typeof editAgentMessage>, 'session_id'>,
  { skillIds = [], timeZone, language }: Partial<ChatQuestion>,
): ChatQuestion {
  return { id, content, files: attachments, noteIds: note_ids, topicIds: topic_ids, skillIds, timeZone, language }
}
