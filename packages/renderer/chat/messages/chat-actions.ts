import { createContext, useContext } from 'react'
import type { AgentApiAttachment } from '#renderer/data/agent/agent-chat-request'
import type { Source } from '#renderer/data/agent/agent-stream-events'
import type { FileUrlResolver } from '#renderer/markdown/file-urls/account-file-urls'
import type { AgentConversation } from '../engine/create-conversation'

/** What the pieces of a message can do. The record keeps its identity, so that old messages never re-render. */
export interface ChatActions {
  readonly token: string
  readonly conversation: AgentConversation
  readonly readOnly: boolean
  readonly refreshFile: FileUrlResolver | undefined
  openNote(noteId: string): void
  openFolder(folderId: string): void
  openChat(sessionId: string): void
  openSource(source: Source): void
  openTodo(todoId: string): void
  openFile(file: Omit<AgentApiAttachment, 'fileSize'> & { fileSize?: number }, opener: HTMLElement): void
  openSchedule(scheduleId: string): void
}

export const ChatActionsContext = createContext<ChatActions | null>(null)

export function useChatActions(): ChatActions {
  const actions = useContext(ChatActionsContext)
  if (actions === null) throw new Error('useChatActions must be used within ChatActionsProvider')
  return actions
}
