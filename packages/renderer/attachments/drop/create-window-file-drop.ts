import type { QueryClient } from '@tanstack/react-query'
import type { Note } from '#renderer/data/notes/model/note'
import { noteKeys } from '#renderer/data/notes/note-keys'
import { uploadRules } from '#renderer/data/notes/upload-rules'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { accountStorageKey } from '#renderer/foundation/session/account-storage'
import { subscribeAccount } from '#renderer/foundation/session/session'
import { attachmentLimitReached, dropRefused, dropTooEarly } from '#renderer/messages/attachments'
import { holdPendingUpload } from '#renderer/shell/leave/pending-uploads'
import { toastApi } from '#renderer/ui/toast-api'
import { MAX_ATTACHMENTS } from '#shared/note-domain/limits'
import { createDisposables, type Off } from '#shared/state/disposables'
import { createBoardsDropController } from '../boards-drop/boards-drop-controller'
import type { BoardsDropSession } from '../boards-drop/boards-drop-session'
import { createNoteUploadQueue, type UploadsByNote } from '../uploads/note-upload-queue'
import { isPendingItem } from '../uploads/upload-items'
import { isDropUnsupported } from './drop-support'
import { createWindowDragTracker } from './window-drag-tracker'

interface Interrupted {
  readonly uploads: UploadsByNote
  readonly newNotes: BoardsDropSession | null
}

/** What was on its way when a sign-in ended, by its token. It goes on once the same account is signed in again. */
const interrupted = new Map<string, Interrupted>()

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
      if (files.length === 0) return
      // A dialog that only tells how the last ones went makes room.
      boards.dismiss()
      if (boards.session.get() !== null) return void toastApi.warning(dropTooEarly())
      if (hit === null) return void toastApi.warning(dropRefused())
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
    const owned = createDisposables(
      () => release?.(),
      () => interrupted.set(token, { uploads: queue.close(), newNotes: boards.close() }),
      queue.items.subscribe(followPending),
      boards.session.subscribe(followPending),
      subscribeAccount(goOn),
      tracker.listen(),
      keepNames(),
    )
    goOn()
    return owned.dispose
  }

  /** The account of a new token is known only after a while. */
  function goOn(): void {
    const account = accountStorageKey('', token)
    for (const [earlierToken, { uploads, newNotes }] of interrupted) {
      if (accountStorageKey('', earlierToken) !== account) continue
      interrupted.delete(earlierToken)
      queue.takeOver(uploads)
      if (newNotes !== null) boards.takeOver(newNotes)
    }
  }

  /** The files end with the page, so their names tell the next one what is missing. */
  function keepNames(): Off {
    let stop: Off | null = null
    import('../uploads/waiting-uploads').then(
      ({ keepWaitingUploads }) => {
        stop ??= keepWaitingUploads({ queue, boards }, token)
      },
      (error: unknown) => reportActionFailure(error, 'waiting-uploads-load'),
    )
    return () => {
      stop?.()
      stop = () => {}
    }
  }

  return { tracker, queue, boards, start }
}
