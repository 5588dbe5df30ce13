import { randomUUID } from 'node:crypto'
import {
  type AgentEventName,
  type agentEvents,
  cancelAgentChat,
  editAgentMessage,
  resumeAgentChat,
  retryAgentMessage,
  streamAgentChat,
} from '#shared/backend-api/agent-chat'
import type { Account } from '../account/account-store'
import type { CallRoutes, CallStream } from '../http/call-routes'
import { HttpRefusal } from '../http/refusals'
import type { AgentFrame, AgentRuns, Chat, ChatMessage, Run } from './agent-runs'

interface MessageAddress {
  readonly session_id: string
  readonly message_id: string
}

const TERMINAL_EVENTS: readonly string[] = ['done', 'aborted', 'error'] satisfies AgentEventName[]

export function addAgentCalls(routes: CallRoutes, { runs }: { runs: AgentRuns }): void {
  routes.stream(streamAgentChat, ({ account, body }, open) => {
    // A question that is resent because its reply was lost does not start a second run.
    const known = runs.find(account, body.message_id)
    if (known !== undefined) return follow(known, open())
    const chat = body.session_id === undefined ? createChat(account) : findChat(account, body.session_id)
    const message: ChatMessage = { id: body.message_id, role: 'user', content: body.query }
    chat.messages.push(message)
    follow(runs.start(account, chat, message), open())
  })

  /** Answers the message again, discarding everything after it, including a running answer. */
  function answerAgain(account: Account, { session_id, message_id }: MessageAddress, query?: string): Run {
    const chat = findChat(account, session_id)
    const index = chat.messages.findIndex(({ id, role }) => id === message_id && role === 'user')
    const previous = chat.messages[index]
    if (previous === undefined) throw new HttpRefusal(404, 'No such message')
    const outdated = runs.findActive(account, chat.id)
    if (outdated !== undefined) runs.cancel(outdated)
    const message = { ...previous, content: query ?? previous.content }
    chat.messages.splice(index, Number.POSITIVE_INFINITY, message)
    return runs.start(account, chat, message)
  }

  routes.stream(editAgentMessage, ({ account, body }, open) => follow(answerAgain(account, body, body.query), open()))
  routes.stream(retryAgentMessage, ({ account, body }, open) => follow(answerAgain(account, body), open()))

  routes.stream(resumeAgentChat, ({ account, query }, open) => {
    const { id } = findChat(account, query.session_id)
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

function createChat({ data }: Account): Chat {
  const chat: Chat = { id: randomUUID(), title: '', messages: [] }
  data.chats[chat.id] = chat
  return chat
}

function findChat({ data }: Account, id: string): Chat {
  const chat = data.chats[id]
  if (chat === undefined) throw new HttpRefusal(404, 'No such chat')
  return chat
}
