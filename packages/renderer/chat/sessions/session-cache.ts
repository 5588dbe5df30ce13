import type { QueryClient } from '@tanstack/react-query'
import { agentQueryKeys, type SessionScope } from '#renderer/data/agent/agent-query-keys'
import { flattenSessions, type SessionPages, type SessionSummary } from './session-list-query'

type SessionPatch = Partial<Pick<SessionSummary, 'title' | 'state'>>

function updateLists(client: QueryClient, update: (sessions: SessionSummary[]) => SessionSummary[]): void {
  for (const queryKey of [agentQueryKeys.sessionsRoot(), agentQueryKeys.sessionsSearchRoot()]) {
    client.setQueriesData<SessionPages>(
      { queryKey },
      (data) =>
        data && {
          ...data,
          pages: data.pages.map((page) => ({
            ...page,
            pinned: page.pinned && update(page.pinned),
            items: update(page.items),
          })),
        },
    )
  }
}

/** Changes a chat in every cached list and in its cached detail. */
export function patchCachedSession(client: QueryClient, sessionId: string, patch: SessionPatch): void {
  updateLists(client, (sessions) =>
    sessions.map((session) => (session.id === sessionId ? { ...session, ...patch } : session)),
  )
  const key = agentQueryKeys.sessionDetail({ sessionId })
  const { title, state: runState } = patch
  client.setQueryData<{ session: object }>(
    key,
    (detail) =>
      detail && { ...detail, session: { ...detail.session, ...(title && { title }), ...(runState && { runState }) } },
    // The messages are no fresher than before.
    { updatedAt: client.getQueryState(key)?.dataUpdatedAt },
  )
}

/** Lists a new chat first, until the list has been fetched again. */
export function insertCachedSession(client: QueryClient, scope: SessionScope, session: SessionSummary): void {
  client.setQueryData<SessionPages>(agentQueryKeys.sessions(scope), (data) => {
    if (data === undefined || flattenSessions(data.pages).some(({ id }) => id === session.id)) return undefined
    const pages = data.pages.map((page, index) => (index === 0 ? { ...page, items: [session, ...page.items] } : page))
    return { ...data, pages }
  })
}

export function removeCachedSession(client: QueryClient, sessionId: string): void {
  updateLists(client, (sessions) => sessions.filter(({ id }) => id !== sessionId))
}
