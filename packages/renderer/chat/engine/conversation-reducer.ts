import type { Question } from '#renderer/data/agent/agent-chat-request'
import type { AgentStreamEvent } from '#renderer/data/agent/agent-stream-events'
import type { Feedback } from '#shared/backend-api/agent-sessions'
import { assertNever } from '#shared/state/assert-never'
import { type AgentBlock, bindSourcesToBlocks, mergeSources } from './agent-blocks'
import {
  type AgentConversationState,
  type AssistantMessage,
  type DisplayMessage,
  IDLE_TURN,
  isConversationBusy,
  lastQuestionOf,
  NO_PENDING_REPLY,
  replyKeyOf,
  type Turn,
  type UserMessage,
} from './conversation-state'
import type { AgentSessionDetail } from './map-session-detail'
import { mergeSnapshotMessages } from './merge-snapshot'
import {
  appendBlock,
  appendStreamDelta,
  applyToolArgsDelta,
  applyToolArgsDone,
  applyToolResult,
  finishBlocks,
  startSegment,
} from './pending-reply'
import type { ConversationNotice } from './stream-outcome'

type State = AgentConversationState

interface LocalQuestion {
  readonly localMessageId: string
  readonly question: Question
  readonly createTime: string
}

export type ConversationAction =
  | ({ readonly type: 'send_pending' } & LocalQuestion)
  | ({ readonly type: 'edit_pending'; readonly targetMessageId: string } & LocalQuestion)
  | { readonly type: 'retry_pending'; readonly targetMessageId: string }
  | { readonly type: 'resume_pending' | 'stream_interrupted' | 'local_aborted' | 'question_returned' }
  | { readonly type: 'sse'; readonly event: AgentStreamEvent }
  | { readonly type: 'cancel_pending'; readonly isPending: boolean }
  | { readonly type: 'notice'; readonly notice: ConversationNotice | null }
  | { readonly type: 'snapshot'; readonly detail: AgentSessionDetail }
  | { readonly type: 'feedback'; readonly runId: string; readonly feedback: Feedback | undefined }
  | { readonly type: 'todo_completion'; readonly todoId: string; readonly isCompleted: boolean }

export function conversationReducer(state: State, action: ConversationAction): State {
  switch (action.type) {
    case 'send_pending':
      // A question that is sent again may already have part of a reply.
      return startTurn(state, 'send', [
        ...cutAt(acceptedMessages(state), action.localMessageId, 0),
        toUserMessage(action),
      ])
    case 'edit_pending':
      return startTurn(state, 'edit', [
        ...cutAt(acceptedMessages(state), action.targetMessageId, 0),
        toUserMessage(action),
      ])
    case 'retry_pending':
      return startTurn(state, 'retry', cutAt(acceptedMessages(state), action.targetMessageId, 1))
    case 'resume_pending':
      return startTurn(state, 'resume', state.messages)
    case 'sse':
      return applyEvent(state, action.event)
    case 'stream_interrupted':
      return endTurn(state, 'interrupted', { state: 'failed' })
    case 'local_aborted':
      return endTurn(state, 'aborted', { state: 'aborted' })
    case 'question_returned':
      return { ...state, messages: acceptedMessages(state) }
    case 'cancel_pending':
      return { ...state, pendingCancel: action.isPending }
    case 'notice':
      return { ...state, notice: action.notice }
    case 'snapshot':
      return { ...state, messages: mergeSnapshotMessages(state.messages, action.detail.messages) }
    case 'feedback':
      return mapReplies(state, (reply) =>
        reply.runId === action.runId ? { ...reply, feedback: action.feedback } : reply,
      )
    case 'todo_completion':
      return {
        ...mapReplies(state, (reply) => {
          const blocks = completeTodo(reply.blocks, action)
          return blocks === reply.blocks ? reply : { ...reply, blocks }
        }),
        pendingBlocks: completeTodo(state.pendingBlocks, action),
      }
    default:
      return assertNever(action)
  }
}

function toUserMessage({ localMessageId: id, question, createTime }: LocalQuestion): UserMessage {
  const { query: content, attachments = [], notes = [], folders = [] } = question
  return { role: 'user', id, renderKey: id, createTime, content, attachments, notes, folders, isUnsent: true }
}

function acceptedMessages({ messages }: State): readonly DisplayMessage[] {
  const question = lastQuestionOf(messages)
  return question?.isUnsent ? cutAt(messages, question.id, 0) : messages
}

function cutAt(messages: readonly DisplayMessage[], messageId: string, offset: 0 | 1): readonly DisplayMessage[] {
  const index = messages.findIndex(({ id }) => id === messageId)
  return index < 0 ? messages : messages.slice(0, index + offset)
}

function withOpenReply(messages: readonly DisplayMessage[]): readonly DisplayMessage[] {
  const renderKey = replyKeyOf(messages.at(-1))
  return [
    ...messages,
    { role: 'assistant', id: renderKey, renderKey, createTime: '', state: 'streaming', blocks: [], sources: [] },
  ]
}

/** A partial reply stays on screen during a resume, until the replay begins. */
function startTurn(state: State, operationKind: Turn['operationKind'], messages: readonly DisplayMessage[]): State {
  const isResume = operationKind === 'resume'
  return {
    ...state,
    ...NO_PENDING_REPLY,
    messages: messages.at(-1)?.role === 'assistant' ? messages : withOpenReply(messages),
    turn: {
      ...IDLE_TURN,
      status: 'connecting',
      operationKind,
      isReplaying: isResume,
      number: state.turn.number + (isResume ? 0 : 1),
      replaced: operationKind === 'retry' || operationKind === 'edit' ? acceptedMessages(state) : undefined,
    },
    pendingCancel: false,
    notice: null,
  }
}

/** The server has taken the question, or has begun to replay its answer from the start. */
function acceptTurn(state: State, acceptedId: string | undefined): State {
  const { messages, turn } = state
  const question = lastQuestionOf(messages)
  const streaming: State = { ...state, turn: { ...turn, status: 'streaming' } }
  if (question === undefined) return streaming
  const earlier = cutAt(messages, question.id, 0)
  if (turn.operationKind !== 'resume') {
    return {
      ...streaming,
      messages: withOpenReply([...earlier, { ...question, id: acceptedId ?? question.id, isUnsent: false }]),
    }
  }
  const isSameQuestion = (acceptedId ?? question.id) === question.id || messages.at(-1)?.id === replyKeyOf(question)
  return { ...streaming, messages: withOpenReply(isSameQuestion ? [...earlier, question] : messages) }
}

function endTurn(state: State, status: Turn['status'], ending: Partial<AssistantMessage>): State {
  const { messages, turn } = state
  const ended: State = {
    ...state,
    ...NO_PENDING_REPLY,
    turn: { ...IDLE_TURN, status, number: turn.number },
    pendingCancel: false,
  }
  if (turn.status === 'connecting' && turn.replaced) {
    const edited = lastQuestionOf(messages)
    return { ...ended, messages: [...turn.replaced, ...(edited?.isUnsent ? [edited] : [])] }
  }
  const reply = messages.at(-1)
  if (reply?.role !== 'assistant' || reply.state !== 'streaming') return ended
  const blocks = finishBlocks(state)
  const kept =
    blocks.length > 0 || ending.state === 'done' ? [{ ...reply, ...ending, blocks, sources: turn.sources }] : []
  return { ...ended, messages: [...messages.slice(0, -1), ...kept] }
}

function applyEvent(state: State, event: AgentStreamEvent): State {
  if (event.type === 'title') return { ...state, title: event.title }
  if (!isConversationBusy(state)) return state
  switch (event.type) {
    case 'heartbeat':
    case 'unknown':
      return state
    case 'session':
      return {
        ...(state.turn.status === 'connecting' ? acceptTurn(state, event.messageId) : state),
        sessionId: event.sessionId,
      }
    case 'aborted':
      return endTurn(state, 'aborted', { state: 'aborted', runId: event.runId })
    case 'error':
      return endTurn(state, 'error', { state: 'failed', runId: event.runId })
    case 'resume_done':
      return endTurn(state, 'idle', { state: 'failed' })
    default:
      return applyReplyEvent(state.turn.status === 'connecting' ? acceptTurn(state, undefined) : state, event)
  }
}

function applyReplyEvent(state: State, event: AgentStreamEvent): State {
  const { turn } = state
  switch (event.type) {
    case 'delta':
      return { ...state, ...appendStreamDelta(state, event.text) }
    case 'thinking':
      return { ...state, turn: { ...turn, thinkingText: event.text } }
    case 'compaction_start':
    case 'compaction_done':
      return { ...state, turn: { ...turn, isCompacting: event.type === 'compaction_start' } }
    case 'tool':
      return {
        ...state,
        ...appendBlock(state, { kind: 'tool', tool: { name: event.name, content: event.content, icon: event.icon } }),
      }
    case 'tool_args_delta':
      return { ...state, ...applyToolArgsDelta(state, event, event.delta) }
    case 'tool_args_done':
      return { ...state, ...applyToolArgsDone(state, event) }
    case 'tool_result':
      return { ...state, ...applyToolResult(state, event, event.payload) }
    case 'tool_summary':
      return { ...state, ...appendBlock(state, { kind: 'tool-summary', content: event.text }) }
    case 'sources':
      if (event.sources.length === 0) return state
      return {
        ...state,
        ...startSegment(state, bindSourcesToBlocks(state.pendingBlocks, event.sources)),
        turn: { ...turn, sources: mergeSources(turn.sources, event.sources) },
      }
    case 'usage':
      return { ...state, turn: { ...turn, status: 'usage' } }
    case 'replay_done':
      return { ...state, turn: { ...turn, isReplaying: false } }
    case 'done': {
      const written = state.streamingContent === '' ? { ...state, ...appendStreamDelta(state, event.reply) } : state
      return endTurn(written, 'idle', { state: 'done', id: event.messageId, runId: event.runId })
    }
    default:
      return state
  }
}

function mapReplies(state: State, change: (reply: AssistantMessage) => AssistantMessage): State {
  return {
    ...state,
    messages: state.messages.map((message) => (message.role === 'assistant' ? change(message) : message)),
  }
}

function completeTodo(
  blocks: readonly AgentBlock[],
  { todoId, isCompleted }: { todoId: string; isCompleted: boolean },
) {
  const hasTodo = (block: AgentBlock) =>
    block.kind === 'text' &&
    block.parts.some((part) => part.kind === 'action.todo' && part.items.some((item) => item.todoId === todoId))
  if (!blocks.some(hasTodo)) return blocks
  return blocks.map((block): AgentBlock => {
    if (block.kind !== 'text') return block
    const parts = block.parts.map((part) =>
      part.kind === 'action.todo'
        ? { ...part, items: part.items.map((item) => (item.todoId === todoId ? { ...item, isCompleted } : item)) }
        : part,
    )
    return { ...block, parts }
  })
}
