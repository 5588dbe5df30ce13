import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import type { Note } from '#renderer/data/notes/model/note'
import { pageTransport } from '#renderer/data/notes/request-event-stream'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { useAccessToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/note-page'
import { toastApi } from '#renderer/ui/toast-api'
import type { MemoCompletion } from '#shared/backend-api/memo-completion'
import { upsertMemoInNoteDetail } from '../editor/note-detail-updates'
import { applyNoteChange } from '../editor/note-persistence'
import { streamMemoAiComplete } from './stream-memo-ai-complete'

/** A quicker change of the text would look like a glitch. */
const MIN_COMPLETING_MS = 600

function mergeCompletion(note: Note, memoId: string, { content, title, summary, tags }: MemoCompletion): Note {
  const memo = note.memos.find(({ id }) => id === memoId)
  if (memo === undefined) return note
  const details = { title: title ?? memo.title, summary: summary ?? memo.summary, tags: tags ?? memo.tags }
  return upsertMemoInNoteDetail(note, { ...memo, ...details, content, canAiComplete: false }, new Date().toISOString())
}

/** `noteId` is undefined for a memo that cannot be completed. Unmounting aborts the run. */
export function useMemoAiCompletion(noteId: string | undefined, memoId: string) {
  const client = useQueryClient()
  const token = useAccessToken()
  const [status, setStatus] = useState<'idle' | 'completing'>('idle')
  const run = useRef<AbortController | null>(null)
  useEffect(() => () => run.current?.abort(), [])

  async function complete(): Promise<void> {
    if (noteId === undefined || token === '' || run.current !== null) return
    run.current = new AbortController()
    const { signal } = run.current
    setStatus('completing')
    const [outcome] = await Promise.all([
      streamMemoAiComplete({ token, noteId, memoId, signal }, pageTransport()),
      new Promise((resolve) => setTimeout(resolve, MIN_COMPLETING_MS)),
    ])
    run.current = null
    if (signal.aborted) return
    setStatus('idle')
    if (outcome.status === 'completed') {
      applyNoteChange({ client, token, noteId }, (note) => mergeCompletion(note, memoId, outcome.completion))
    } else if (outcome.status === 'failed') {
      showApiErrorToast(outcome.cause, m.memoCompleteFailed)
      reportActionFailure(outcome.cause, 'memo-ai-complete', { noteId, memoId })
    } else {
      toastApi.info(m.memoCompleteNotReady(), { id: 'memo-ai-not-ready' })
    }
  }

  return { isAvailable: noteId !== undefined && token !== '', status, start: () => void complete() }
}
