import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { createAgentApiClient } from '#renderer/data/agent/agent-api-client'
import { announceContentChange } from '#renderer/data/sync/content-changes'
import { isDocumentVisible } from '#renderer/foundation/browser/page-situation'
import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { createReportGate } from '#renderer/foundation/telemetry/report-gate'
import type { RunState } from '#shared/backend-api/agent-sessions'
import { patchCachedSession, removeCachedSession } from './session-cache'
import { invalidateChatLists } from './session-list-query'

const mayReport = createReportGate(10 * 60_000)

/** Chats whose read mark is under way or has failed. A failure is forgotten at the next focus or finished run. */
const heldMarks = new Map<string, 'pending' | 'failed'>()

export function isPageInForeground(): boolean {
  return document.hasFocus() && isDocumentVisible()
}

/** Shows the chat as read at once, and as unread again when the call fails. Never rejects. */
export async function markSessionRead(client: QueryClient, token: string, sessionId: string): Promise<void> {
  heldMarks.set(sessionId, 'pending')
  patchCachedSession(client, sessionId, { state: 'read' })
  try {
    await createAgentApiClient(token).markSessionRead({ sessionId })
    heldMarks.delete(sessionId)
    patchCachedSession(client, sessionId, { state: 'read' })
    announceContentChange(token, { target: { kind: 'chat', id: sessionId }, type: 'updated' })
    void invalidateChatLists(client)
  } catch (error) {
    heldMarks.set(sessionId, 'failed')
    patchCachedSession(client, sessionId, { state: 'unread' })
    if (isNotFoundError(error)) removeCachedSession(client, sessionId)
    else if (navigator.onLine && mayReport(`session-read:${sessionId}`)) {
      reportRendererError(error, 'ai', {
        level: 'warning',
        scope: 'session-read',
        fingerprint: ['command', 'session-read'],
      })
    }
  }
}

/** Marks an unread chat as read as soon as its window is in front. */
export function useAutoMarkSessionRead(options: {
  token: string
  sessionId?: string
  runState?: RunState
  enabled: boolean
}): void {
  const { token, sessionId, runState, enabled } = options
  const client = useQueryClient()

  useEffect(() => {
    if (!enabled || sessionId === undefined || runState !== 'unread') return
    const mark = () => {
      if (isPageInForeground() && !heldMarks.has(sessionId)) void markSessionRead(client, token, sessionId)
    }
    const onFocus = () => {
      if (heldMarks.get(sessionId) === 'failed') heldMarks.delete(sessionId)
      mark()
    }
    mark()
    window.addEventListener('focus', onFocus)
    document.addEventListener('visibilitychange', onFocus)
    return () => {
      window.removeEventListener('focus', onFocus)
      document.removeEventListener('visibilitychange', onFocus)
    }
  }, [client, token, sessionId, runState, enabled])

  // Opening the chat again is worth another attempt.
  useEffect(() => () => void heldMarks.delete(sessionId ?? ''), [sessionId])
}
