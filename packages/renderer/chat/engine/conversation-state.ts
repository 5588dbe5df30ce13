import type { AgentApiAttachment, FolderReference, NoteReference } from '#renderer/data/agent/agent-chat-request'
import type { SessionScope } from '#renderer/data/agent/agent-query-keys'
import type { Source } from '#renderer/data/agent/agent-stream-events'
import type { Feedback } from '#shared/backend-api/agent-sessions'
import type { AgentBlock } from './agent-blocks'
import type { ConversationNotice } from './stream-outcome'

/** Which of several alternatives is shown. */
export interface BranchInfo {
  readonly messageId: string
  readonly count: number
  readonly index: number
}

interface MessageFields {
  readonly id: string
  /** Stays the same when the server replaces a local id. */
  readonly renderKey: string
  readonly createTime: string
  readonly branch?: BranchInfo
}

export interface UserMessage extends MessageFields {
  readonly role: 'user'
  readonly content: string
  readonly attachments: readonly AgentApiAttachment[]
  readonly notes: readonly NoteReference[]
  readonly folders: readonly FolderReference[]
  /** Older versions asked by choosing a ready-made card. */
  readonly isCardPrompt?: boolean
  /** The server has not accepted it yet. */
  readonly isUnsent: boolean
}

export interface AssistantMessage extends MessageFields {
  readonly role: 'assistant'
  /** A streaming message has no blocks of its own: they are the state's `pendingBlocks`. */
  readonly state: 'streaming' | 'done' | 'aborted' | 'failed'
  /** Why it failed, as the backend remembers it. */
  readonly errorCode?: number
  readonly blocks: readonly AgentBlock[]
  readonly sources: readonly Source[]
  readonly runId?: string
  readonly feedback?: Feedback
}

export type DisplayMessage = UserMessage | AssistantMessage

export interface Turn {
  readonly status: 'idle' | 'connecting' | 'streaming' | 'usage' | 'interrupted' | 'aborted' | 'error'
  readonly operationKind?: 'send' | 'retry' | 'edit' | 'resume'
  /** Counts the turns that the user started. */
  readonly number: number
  readonly sources: readonly Source[]
  readonly thinkingText: string
  readonly isCompacting: boolean
  /** A resumed stream is repeating what was written before. */
  readonly isReplaying: boolean
  /** The messages before a retry or an edit. They come back if the server does not accept it. */
  readonly replaced?: readonly DisplayMessage[]
}

/** The reply that is being written. Only these fields change while text streams in. */
export interface PendingReply {
  readonly streamingContent: string
  /** Where the text after the latest tool step begins, in `streamingContent` and in `pendingBlocks`. */
  readonly textSegmentStart: number
  readonly segmentBlockStart: number
  readonly pendingBlocks: readonly AgentBlock[]
}

export interface AgentConversationState extends PendingReply {
  readonly sessionId?: string
  readonly title?: string
  readonly messages: readonly DisplayMessage[]
  readonly turn: Turn
  readonly pendingCancel: boolean
  readonly notice: ConversationNotice | null
}

export const NO_PENDING_REPLY: PendingReply = {
  streamingContent: '',
  textSegmentStart: 0,
  segmentBlockStart: 0,
  pendingBlocks: [],
}

export const IDLE_TURN: Turn = {
  status: 'idle',
  number: 0,
  sources: [],
  thinkingText: '',
  isCompacting: false,
  isReplaying: false,
}

export function createConversationState(sessionId?: string): AgentConversationState {
  return { ...NO_PENDING_REPLY, sessionId, messages: [], turn: IDLE_TURN, pendingCancel: false, notice: null }
}

/** Names a chat where its questions are kept. The panel of a note has one place for them, whichever chat it shows. */
export function chatKeyOf({ noteId }: Pick<SessionScope, 'noteId'>, sessionId: string | undefined): string {
  return noteId === undefined ? (sessionId ?? 'new') : `note-${noteId}`
}

export function isConversationBusy({ turn: { status } }: AgentConversationState): boolean {
  return status === 'connecting' || status === 'streaming' || status === 'usage'
}

export function lastQuestionOf(messages: readonly DisplayMessage[]): UserMessage | undefined {
  return messages.findLast((message) => message.role === 'user')
}

/** A reply is keyed by its question, so that the stored reply takes the place of the streamed one. */
export function replyKeyOf(question: DisplayMessage | undefined): string {
  return `reply:${question?.renderKey ?? ''}`
}
