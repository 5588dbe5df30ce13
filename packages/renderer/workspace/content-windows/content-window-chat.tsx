import { useEffect } from 'react'
import { useSessionDetailQuery } from '#renderer/chat/sessions/session-detail-query'
import { AgentSessionProvider } from '#renderer/chat/surface/agent-session-provider'
import { AiConversationSurface } from '#renderer/chat/surface/ai-conversation-surface'
import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import { useLocale } from '#renderer/messages/locale'
import { useCloseContent } from '#renderer/shell/content-windows/content-location-boundary'
import { resolveDocumentTitle } from '#renderer/shell/document-title'

export function ContentWindowChat({ sessionId, token }: { sessionId: string; token: string }) {
  const appName = useLocale().desktopAppNames.displayName
  const close = useCloseContent()
  const { data, error } = useSessionDetailQuery({ token, sessionId })

  const isGone = isNotFoundError(error)
  useEffect(() => {
    if (isGone) close()
  }, [isGone, close])

  const pathname = `/ai/${encodeURIComponent(sessionId)}`
  const title = resolveDocumentTitle({ pathname, search: {}, appName, sessionTitle: data?.session.title })
  useEffect(() => {
    document.title = title
  }, [title])

  return (
    <AgentSessionProvider token={token} sessionId={sessionId}>
      <AiConversationSurface />
    </AgentSessionProvider>
  )
}
