import { type ErrorComponentProps, useParams } from '@tanstack/react-router'
import { useEffect } from 'react'
import { isCodeLoadError } from '#renderer/foundation/errors/describe-error'
import { reloadPage } from '#renderer/foundation/errors/reload-page'
import { reportRouteBoundaryError } from '#renderer/foundation/errors/report-route-boundary-error'
import { useAccessToken } from '#renderer/foundation/session/session'
import { ContentLocationBoundary } from '#renderer/shell/content-windows/content-location-boundary'
import { WindowDragBand, WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { AgentSessionProvider } from './agent-session-provider'
import { AiConversationSurface } from './ai-conversation-surface'
import { ConversationErrorCard } from './conversation-states'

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

/** A chat that cannot be drawn leaves the workspace around it standing. */
export function ChatErrorPage({ error, reset }: ErrorComponentProps) {
  useEffect(() => reportRouteBoundaryError(error, '/ai'), [error])
  return (
    <div className="flex size-full min-h-0 min-w-0 flex-1 flex-col">
      <WindowDragBand />
      <ConversationErrorCard error={error} onRetry={() => (isCodeLoadError(error) ? void reloadPage() : reset())} />
    </div>
  )
}
