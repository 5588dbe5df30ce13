import { useRouter } from '@tanstack/react-router'
import { createContext, type ReactNode, useContext, useEffect, useEffectEvent } from 'react'
import { isStayingOn } from '#renderer/foundation/routing/is-staying-on'
import { subscribeToNewChat } from '../composer/composer-focus'
import { type AgentSession, useAgentConversation } from './use-agent-conversation'

const AgentSessionContext = createContext<AgentSession | null>(null)

interface AgentSessionProviderProps {
  readonly token: string
  /** Undefined for a new chat, whose first message moves the route to the chat that it creates. */
  readonly sessionId: string | undefined
  readonly children: ReactNode
}

export function AgentSessionProvider({ token, sessionId, children }: AgentSessionProviderProps) {
  const router = useRouter()
  const session = useAgentConversation({ token, scene: 'askai', sessionId })
  const createdId = sessionId === undefined ? session.sessionId : undefined

  useEffect(() => {
    if (createdId === undefined || !isStayingOn(router, '/ai')) return
    void router.navigate({
      to: '/ai/$sessionId',
      params: { sessionId: createdId },
      replace: true,
      resetScroll: false,
      ignoreBlocker: true,
    })
  }, [router, createdId])

  // On a slow line the first question is still without a chat of its own when the user asks for another one.
  const startAgain = useEffectEvent(() => {
    if (sessionId === undefined && !session.isEmpty) session.startAgain()
  })
  useEffect(() => subscribeToNewChat(router, startAgain), [router])

  return <AgentSessionContext value={session}>{children}</AgentSessionContext>
}

export function useAgentSession(): AgentSession {
  const session = useContext(AgentSessionContext)
  if (session === null) throw new Error('useAgentSession must be used within AgentSessionProvider')
  return session
}
