import { useQueryClient } from '@tanstack/react-query'
import { useNavigate } from '@tanstack/react-router'
import { useEffect, useEffectEvent } from 'react'
import { runWhenIdle } from '#renderer/foundation/browser/run-when-idle'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import type { Off } from '#shared/state/disposables'

/** Sends this account's kept drafts in the background. Its code loads after the first screen. */
export function useKeptDraftSender(token: string): void {
  const client = useQueryClient()
  const navigate = useNavigate()
  const openNote = useEffectEvent((noteId: string) => void navigate({ to: '/boards/$noteId', params: { noteId } }))
  useEffect(() => {
    if (token === '') return
    let isEnded = false
    let stop: Off | undefined
    async function start(): Promise<void> {
      const { startSendingKeptDrafts } = await import('./send-kept-drafts')
      if (!isEnded) stop = startSendingKeptDrafts({ client, token, openNote: (noteId) => openNote(noteId) })
    }
    runWhenIdle(() => void start().catch((error: unknown) => reportActionFailure(error, 'draft-sender-load')))
    return () => {
      isEnded = true
      stop?.()
    }
  }, [client, token])
}
