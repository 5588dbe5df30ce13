import type { AgentHistoryMessage, SessionDetailReply, ToolDisplay } from '#shared/backend-api/agent-sessions'
import {
  type AgentBlock,
  ASK_USER_INPUT,
  mergeSources,
  readQuestions,
  readStreamingFile,
  readToolResult,
} from './agent-blocks'
import {
  type AssistantMessage,
  type BranchInfo,
  type DisplayMessage,
  replyKeyOf,
  type UserMessage,
} from './conversation-state'
import { parseCard, parseLegacyCard } from './reply-cards'
import { splitFencedBlocks } from './split-fenced-blocks'

/** The display that stands for the summary of a run of tool steps. */
const TOOL_SUMMARY = 'tool_summary'

export type AgentSessionDetail = ReturnType<typeof mapSessionDetail>

/** Consecutive messages of the assistant become one reply, made of the same blocks as a live turn. */
export function mapSessionDetail(detail: SessionDetailReply) {
  const { session, files = [] } = detail
  const messages: DisplayMessage[] = []
  for (const message of detail.messages) {
    const last = messages.at(-1)
    if (message.role === 'user') messages.push(toUserMessage(message, files))
    else if (last?.role === 'assistant') messages[messages.length - 1] = foldIntoReply(last, message)
    else messages.push(foldIntoReply(startReply(message, replyKeyOf(last)), message))
  }
  return {
    session: {
      id: session.id,
      title: session.title,
      modelName: session.model_name,
      createTime: session.create_time,
      messageCount: detail.chat_count ?? detail.messageCount ?? 0,
      version: session.version,
      runState: session.state,
    },
    messages,
    skills: detail.skills,
    activeRun: session.state === 'processing' || Boolean(detail.active_run),
  }
}

function branchOf({
  id,
  sibling_count: count = 1,
  active_sibling_index: index = 0,
}: AgentHistoryMessage): BranchInfo | undefined {
  return count > 1 ? { messageId: id, count, index } : undefined
}

function toUserMessage(message: AgentHistoryMessage, files: NonNullable<SessionDetailReply['files']>): UserMessage {
  const { id, content, notes = [], folders = [] } = message
  const attachments = files
    .filter(({ message_id }) => message_id === id)
    .map((file) => ({
      id: file.id,
      url: file.cos_url,
      name: file.filename,
      mimeType: file.mime_type,
      fileSize: file.file_size,
    }))
  const branch = branchOf(message)
  const card = message.card == null ? undefined : parseLegacyCard(cardTypeOf(message), message.card)
  return {
    role: 'user',
    id,
    renderKey: id,
    createTime: message.create_time,
    content: content || (card?.cardName ?? ''),
    ...(card && { isCardPrompt: true }),
    attachments,
    notes,
    folders,
    branch,
    isUnsent: false,
  }
}

function startReply({ id, create_time: createTime }: AgentHistoryMessage, renderKey: string): AssistantMessage {
  return { role: 'assistant', id, renderKey, createTime, state: 'done', blocks: [], sources: [] }
}

function foldIntoReply(reply: AssistantMessage, message: AgentHistoryMessage): AssistantMessage {
  const displays = message.tool_displays ?? []
  const blocks =
    message.type === 'tool_call'
      ? displays.map((display, index) => toToolBlock(display, `${message.id}:${index}`))
      : toTextBlocks(message)
  return {
    ...reply,
    // Stored text of a run in progress is a partial reply; the resumed stream replaces it.
    state: message.state === 'streaming' ? 'failed' : message.state,
    errorCode: message.error_code,
    blocks: [...reply.blocks, ...blocks],
    sources: [...displays, message].reduce((known, { citations }) => mergeSources(known, citations), reply.sources),
    runId: message.run_id ?? reply.runId,
    feedback: message.feedback ?? reply.feedback,
    branch: reply.branch ?? branchOf(message),
  }
}

function toToolBlock(
  { name, content, icon, display_payload: payload, citations }: ToolDisplay,
  toolCallId: string,
): AgentBlock {
  if (name === TOOL_SUMMARY) return { kind: 'tool-summary', content }
  const questions = name === ASK_USER_INPUT ? readQuestions(payload) : undefined
  if (questions !== undefined) return { kind: 'ask-user-input', toolCallId, questions }
  return {
    kind: 'tool',
    toolCallId,
    tool: { name, content, icon },
    sources: citations,
    streamingFile: readStreamingFile(name, payload, 'done'),
    result: readToolResult(name, payload),
  }
}

const cardTypeOf = (message: AgentHistoryMessage) => message.card_type ?? message.cardType ?? ''

/** A card that a message carries stands for its text. One of an unknown type shows only where there is no text. */
function toTextBlocks(message: AgentHistoryMessage): AgentBlock[] {
  const cardType = cardTypeOf(message)
  const card =
    parseCard(cardType, message.card) ??
    (message.content.trim() === '' ? parseLegacyCard(cardType, message.card) : undefined)
  return card === undefined ? splitFencedBlocks(message.content) : [{ kind: 'text', parts: [card] }]
}
