import type { QueryClient } from '@tanstack/react-query'
import { attachmentLimitReached } from '#renderer/messages/attachments'
import type { Note } from '#renderer/notes/repository/model/note'
import { noteKeys } from '#renderer/notes/repository/note-keys'
import { uploadRules } from '#renderer/notes/repository/upload-rules'
import { holdPendingUpload } from '#renderer/shell/leave/pending-uploads'
import { toastApi } from '#renderer/ui/toast-api'
import { MAX_ATTACHMENTS } from '#shared/note-domain/limits'
import { createDisposables, type Off } from '#shared/state/disposables'
import { createBoardsDropController } from '../boards-drop/boards-drop-controller'
import { createNoteUploadQueue } from '../uploads/note-upload-queue'
import { isPendingItem } from '../uploads/upload-items'
import { isDropUnsupported } from './drop-support'
import { createWindowDragTracker } from './window-drag-tracker'

/** One window's drag tracking and uploads, for one sign-in. Nothing runs before `start`. */
export function createWindowFileDrop(client: QueryClient, token: string) {
  const loadRequests = async () => (await import('../uploads/upload-requests')).createUploadRequests(client, token)
  const loadLimits = () => uploadRules.current(client, token)

  const queue = createNoteUploadQueue({
    isSignedIn: token !== '',
    loadRequests,
    getLimits: uploadRules.cached,
    getPersistedNote: (noteId) => client.getQueryData<Note>(noteKeys.detail(noteId, token)),
    onLimitReached: () => toastApi.error(attachmentLimitReached({ limit: MAX_ATTACHMENTS })),
  })
  const boards = createBoardsDropController({ loadRequests, getLimits: uploadRules.cached })

  const tracker = createWindowDragTracker({
    isBlocked: () => boards.session.get() !== null,
    isUnsupported: (target, transfer) =>
      target.resolveIntent().kind !== 'files' && isDropUnsupported(uploadRules.cached(), transfer),
    onHover: () => void loadLimits(),
    onDrop(hit, files) {
      if (hit === null || boards.session.get() !== null) return
      const intent = hit.target.resolveIntent()
      if (intent.kind === 'note') queue.submit(intent.noteId, files)
      else if (intent.kind === 'boards') boards.start(files, intent.folderId)
      else hit.target.onFilesAccepted?.(files)
    },
  })

  /** While anything is on its way, the core asks before the window goes. */
  function start(): Off {
    let release: Off | undefined
    function followPending(): void {
      const phase = boards.session.get()?.state.phase ?? 'settled'
      if (phase !== 'settled' || [...queue.items.get().values()].flat().some(isPendingItem)) {
        release ??= holdPendingUpload()
      } else {
        release?.()
        release = undefined
      }
    }
    return createDisposables(
      () => release?.(),
      queue.close,
      boards.close,
      queue.items.subscribe(followPending),
      boards.session.subscribe(followPending),
      tracker.listen(),
      keepNames(),
    ).dispose
  }

  /** The files end with the page, so their names tell the next one what is missing. */
  function keepNames(): Off {
    let stop: Off | null = null
    void import('../uploads/waiting-uploads').then(({ keepWaitingUploads }) => {
      stop ??= keepWaitingUploads(queue, token)
    })
    return () => {
      stop?.()
      stop = () => {}
    }
  }

  return { tracker, queue, boards, start }
}
