import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef } from 'react'
import { uploadRules } from '#renderer/data/notes/upload-rules'
import { pastedFiles } from '#renderer/foundation/browser/clipboard'
import { pickFiles } from '../drop/pick-files'
import { useWindowDropTarget } from '../drop/use-window-drop-target'
import { useNoteUploadLeaveGuard, useNoteUploadQueue } from './use-note-uploads'

/** The ways by which files reach an open note: a drop or a paste on the element of `dropRef`, and the file dialog. */
export function useNoteFileIntake({ token, noteId, enabled }: { token: string; noteId: string; enabled: boolean }) {
  const client = useQueryClient()
  const queue = useNoteUploadQueue()
  const dropRef = useRef<HTMLDivElement>(null)
  useNoteUploadLeaveGuard(noteId)
  useWindowDropTarget({
    id: `note-detail:${noteId}`,
    ref: dropRef,
    priority: 100,
    enabled,
    resolveIntent: () => ({ kind: 'note', noteId }),
    getOverlaySpec: () => ({ inset: 8, radius: 12, variant: 'detail' }),
  })

  const takePasted = useEffectEvent((event: ClipboardEvent) => {
    const files = enabled && event.clipboardData ? pastedFiles(event.clipboardData) : []
    if (files.length === 0) return
    event.preventDefault()
    event.stopPropagation()
    queue.submit(noteId, files)
  })
  useEffect(() => {
    const listening = new AbortController()
    // Before a text that cannot hold them.
    dropRef.current?.addEventListener('paste', (event) => takePasted(event), {
      capture: true,
      signal: listening.signal,
    })
    return () => listening.abort()
  }, [])

  function chooseFiles(): void {
    void uploadRules.current(client, token)
    void pickFiles().then((files) => queue.submit(noteId, files))
  }

  return { dropRef, chooseFiles }
}
