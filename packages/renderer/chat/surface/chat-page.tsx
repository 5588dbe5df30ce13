import { useParams } from '@tanstack/react-router'
import { useAccessToken } from '#renderer/foundation/session/session'
import { ContentLocationBoundary } from '#renderer/shell/content-windows/content-location-boundary'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { AgentSessionProvider } from './agent-session-provider'
import { AiConversationSurface } from './ai-conversation-surface'

export function ChatPage() {
  const token = useAccessToken()
  const { sessionId } = useParams({ strict: false })
  return (
    <ContentLocationBoundary
      token={token}
      target={sessionId === undefined ? null : { kind: 'chat', id: sessionId }}
      headerLeading={<WorkspaceHeaderSpace firstVisible />}
    >
      <AgentSessionProvider token={token} sessionId={sessionId}>
        <AiConversationSurface />
      </AgentSessionProvider>
    </ContentLocationBoundary>
  )
}
