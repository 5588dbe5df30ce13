import { useQueryClient } from '@tanstack/react-query'
import { useRouter, useRouterState } from '@tanstack/react-router'
import { useEffect, useState } from 'react'
import { noteKeys } from '#renderer/data/notes/note-keys'
import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { useAccessToken } from '#renderer/foundation/session/session'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getRecordingFaultReporter } from '../engine/faults/fault-reporter'
import { PUBLICATION_RETRY_DELAYS_MS } from '../engine/limits'
import { getLocalRecordingPage } from '../engine/session-host'
import { isReadyForHandoff } from '../engine/snapshot-rules'
import { isRecordingRoutePath, RECORDING_ROUTE_PATH } from '../start-request'
import { isUserEntering } from './user-entry'

/** Long enough to read that the note is ready, and to go on typing. */
const HANDOFF_DELAY_MS = 900

/** Who was writing before "Finish" may write on in the note. */
function findFieldInUse(): 'title' | 'memo' | undefined {
  const field = document.activeElement
  if (field?.matches('[data-slot="note-memo-card"] [contenteditable="true"]')) return 'memo'
  return field?.matches('[data-recording-surface] textarea') ? 'title' : undefined
}

/**
 * Replaces the recording page with the note once that holds everything. Nobody is moved out of a text field: the user
 * can then `open` the note. After a failure, an edit gives a new chance.
 */
export function useRecordingNoteHandoff(recording: LocalRecordingHandle, isEnabled: boolean) {
  const client = useQueryClient()
  const router = useRouter()
  const token = useAccessToken()
  const revision = useStoreSelector(recording, (snapshot) =>
    isReadyForHandoff(snapshot) ? snapshot.content.revision : null,
  )
  const isOnPage = useRouterState({ select: ({ location }) => isRecordingRoutePath(location.pathname) })
  const isEntering = useStore(isUserEntering)
  const key = revision === null ? null : `${recording.id}:${revision}`
  const [failedKey, setFailedKey] = useState<string | null>(null)
  const [requestedKey, setRequestedKey] = useState<string | null>(null)
  const failed = key !== null && key === failedKey
  const isReady = isEnabled && isOnPage && key !== null && !failed && token !== ''
  const isRequested = key !== null && key === requestedKey
  const isEligible = isReady && (isRequested || !isEntering)

  useEffect(() => {
    if (!isEligible) return
    const attempt = new AbortController()
    const { signal } = attempt
    const reporter = getRecordingFaultReporter()
    const origin = reporter?.captureOrigin({ recordingId: recording.id }, recording.owner, () => !signal.aborted)
    let timer: ReturnType<typeof setTimeout>
    let deferrals = 0

    async function handOff(): Promise<void> {
      const result = await recording.prepareNoteHandoff(signal)
      if (signal.aborted) return
      if (result.kind !== 'ready') {
        if (result.kind === 'failed') return setFailedKey(key)
        schedule(PUBLICATION_RETRY_DELAYS_MS[deferrals] ?? PUBLICATION_RETRY_DELAYS_MS.at(-1))
        deferrals += 1
        return
      }
      client.setQueryData(noteKeys.detail(result.noteId, token), result.note)
      // This page stays until the note's has loaded. Who writes on in it meanwhile keeps it.
      const stopWatching = isUserEntering.subscribe(() => {
        if (isUserEntering.get()) void router.navigate({ to: RECORDING_ROUTE_PATH, replace: true, ignoreBlocker: true })
      })
      await router
        .navigate({
          to: '/boards/$noteId',
          params: { noteId: result.noteId },
          search: { focus: findFieldInUse() },
          replace: true,
        })
        .finally(stopWatching)
      if (!isRecordingRoutePath(router.state.location.pathname)) getLocalRecordingPage().deselect()
    }

    function onFailure(error: unknown): void {
      const cause = error instanceof Error ? error : new Error('Recording navigation failed')
      reporter?.report(cause, { origin, scope: 'page:local-handoff', fingerprint: ['protocol', 'local-handoff'] })
      setFailedKey(key)
    }

    function schedule(delayMs?: number): void {
      timer = setTimeout(() => handOff().catch(onFailure), delayMs)
    }

    schedule(isRequested ? 0 : HANDOFF_DELAY_MS)
    return () => {
      clearTimeout(timer)
      attempt.abort()
    }
  }, [isEligible, isRequested, key, recording, client, router, token])

  return {
    failed,
    retry: () => setFailedKey(null),
    /** Absent while the page moves on by itself. */
    open: isReady && !isEligible ? () => setRequestedKey(key) : undefined,
  }
}
