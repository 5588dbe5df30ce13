import { useQueryClient } from '@tanstack/react-query'
import { useRouter, useRouterState } from '@tanstack/react-router'
import { useEffect, useState } from 'react'
import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { useAccessToken } from '#renderer/foundation/session/session'
import { noteKeys } from '#renderer/notes/repository/note-keys'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getRecordingFaultReporter } from '../engine/faults/fault-reporter'
import { getLocalRecordingPage } from '../engine/session-host'
import { isReadyForHandoff } from '../engine/snapshot-rules'
import { isRecordingRoutePath } from '../start-request'
import { isComposingText } from './text-composition'

/** Long enough to read that the note is ready, and to go on typing. */
const HANDOFF_DELAY_MS = 900

/** Replaces the recording page with the note once that holds everything. After a failure, an edit gives a new chance. */
export function useRecordingNoteHandoff(recording: LocalRecordingHandle, isEnabled: boolean) {
  const client = useQueryClient()
  const router = useRouter()
  const token = useAccessToken()
  const revision = useStoreSelector(recording, (snapshot) =>
    isReadyForHandoff(snapshot) ? snapshot.content.revision : null,
  )
  const isOnPage = useRouterState({ select: ({ location }) => isRecordingRoutePath(location.pathname) })
  const isComposing = useStore(isComposingText)
  const key = revision === null ? null : `${recording.id}:${revision}`
  const [failedKey, setFailedKey] = useState<string | null>(null)
  const failed = key !== null && key === failedKey
  const isEligible = isEnabled && isOnPage && !isComposing && !failed && token !== ''

  useEffect(() => {
    if (!isEligible || key === null) return
    const attempt = new AbortController()
    const { signal } = attempt
    const reporter = getRecordingFaultReporter()
    const origin = reporter?.captureOrigin({ recordingId: recording.id }, recording.owner, () => !signal.aborted)

    async function handOff(): Promise<void> {
      const result = await recording.prepareNoteHandoff(signal)
      if (signal.aborted) return
      if (result.kind !== 'ready') return setFailedKey(result.kind === 'failed' ? key : null)
      client.setQueryData(noteKeys.detail(result.noteId, token), result.note)
      await router.navigate({ to: '/boards/$noteId', params: { noteId: result.noteId }, replace: true })
      if (!isRecordingRoutePath(router.state.location.pathname)) getLocalRecordingPage().deselect()
    }

    function onFailure(error: unknown): void {
      const cause = error instanceof Error ? error : new Error('Recording navigation failed')
      reporter?.report(cause, { origin, scope: 'page:local-handoff', fingerprint: ['protocol', 'local-handoff'] })
      setFailedKey(key)
    }

    const timer = setTimeout(() => handOff().catch(onFailure), HANDOFF_DELAY_MS)
    return () => {
      clearTimeout(timer)
      attempt.abort()
    }
  }, [isEligible, key, recording, client, router, token])

  return { failed, retry: () => setFailedKey(null) }
}
