import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { findMemoAudio } from '#renderer/data/notes/note-audio'
import { NOTE_POLLING_BUDGET_MS, notePollingSchedule } from '#renderer/data/notes/note-polling'
import { noteDetailQuery } from '#renderer/data/notes/note-queries'
import { isTransientError } from '#renderer/foundation/page-query-client'

interface SettledNote {
  readonly noteId: string
  readonly memoId: string
  readonly token: string
  /** Null until the recording has become a note. */
  readonly settledAtMs: number | null
}

/** Reads the recording's note until it lists the audio. `retry` is offered once the reading has given up. */
export function useSettledNoteRead({ noteId, memoId, token, settledAtMs }: SettledNote) {
  const key = JSON.stringify([noteId, memoId, token, settledAtMs])
  const [stored, setWindow] = useState<{ key: string; startedAtMs: number; expired: boolean } | null>(null)
  const { startedAtMs, expired } = stored?.key === key ? stored : { startedAtMs: settledAtMs, expired: false }
  const isActive = noteId !== '' && memoId !== '' && token !== '' && startedAtMs !== null

  const detail = noteDetailQuery(noteId, token)
  const { data, error, isFetching, refetch } = useQuery({
    ...detail,
    select: (note) => ({ noteTitle: note.meta.title, audio: findMemoAudio(note, memoId) }),
    enabled: ({ state }) =>
      isActive && (!expired || (state.data !== undefined && findMemoAudio(state.data, memoId) !== null)),
    refetchInterval(query) {
      const { data: note, error } = query.state
      if (note && findMemoAudio(note, memoId)) return detail.refetchInterval(query)
      if (!isActive || expired || (error && !isTransientError(error))) return false
      return notePollingSchedule(Date.now() - startedAtMs) ?? false
    },
  })

  const isWaiting = isActive && !data?.audio
  useEffect(() => {
    if (!isWaiting || expired) return
    const timer = setTimeout(setWindow, startedAtMs + NOTE_POLLING_BUDGET_MS - Date.now(), {
      key,
      startedAtMs,
      expired: true,
    })
    return () => clearTimeout(timer)
  }, [isWaiting, expired, key, startedAtMs])

  function retry(): void {
    setWindow({ key, startedAtMs: Date.now(), expired: false })
    void refetch()
  }

  const hasGivenUp = isWaiting && !isFetching && (expired || (error !== null && !isTransientError(error)))
  return { read: isActive ? data : undefined, retry: hasGivenUp ? retry : undefined }
}
