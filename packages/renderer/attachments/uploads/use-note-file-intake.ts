import { useQueryClient } from '@tanstack/react-query'
import { useRef } from 'react'
import { uploadRules } from '#renderer/data/notes/upload-rules'
import { pickFiles } from '../drop/pick-files'
import { useWindowDropTarget } from '../drop/use-window-drop-target'
import { useNoteUploadLeaveGuard, useNoteUploadQueue } from './use-note-uploads'

/** The ways by which files reach an open note: a drop on the element of `dropRef`, a paste, and the file dialog. */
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

  const takeFiles = (files: readonly File[]) => queue.submit(noteId, files)

  function chooseFiles(): void {
    void uploadRules.current(client, token)
    void pickFiles().then(takeFiles)
  }

  return { dropRef, takeFiles, chooseFiles }
}
