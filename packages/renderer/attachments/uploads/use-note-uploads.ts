/*
 * Connects components to the upload queue held by the window's file drop context. The queue's
 * items map note ids to lists of uploads; the hooks subscribe to that store, pick out one note,
 * and bind its id to the queue's actions. They throw when no provider is above them.
 */
import { useContext, useSyncExternalStore } from 'react'
import { useUploadLeaveGuard } from '#renderer/shell/leave/leave-participants'
import { WindowFileDropContext } from '../drop/window-file-drop-context'
import type { NoteUploadQueue } from './note-upload-queue'
import { isPendingItem, type UploadItem } from './upload-items'

/**
 * One shared array, because useSyncExternalStore compares snapshots by identity. A fresh empty
 * array per read would look like a change each time and render without end.
 */
const NO_ITEMS: readonly UploadItem[] = []

/**
 * The name goes into the error message, so that it points at the hook the component really called.
 */
export function useNoteUploadQueue(hookName = 'useNoteUploadQueue'): NoteUploadQueue {
  const drop = useContext(WindowFileDropContext)
  if (drop === null) throw new Error(`${hookName} must be used within WindowFileDropProvider`)
  return drop.queue
}

/** The uploads of one note. */
export function useWindowFileDropNoteSession(noteId = '') {
  const queue = useNoteUploadQueue('useWindowFileDropNoteSession')
  return {
    items: useSyncExternalStore(queue.items.subscribe, () => queue.items.get().get(noteId) ?? NO_ITEMS),
    retryItem: (itemId: string) => queue.retry(noteId, itemId),
    removeItem: (itemId: string) => queue.remove(noteId, itemId),
  }
}

/** Asks before the user leaves a note whose files are still on their way. */
export function useNoteUploadLeaveGuard(noteId: string): void {
  const queue = useNoteUploadQueue('useNoteUploadLeaveGuard')
  // The snapshot is a boolean, so progress on a file does not render the caller again; only a
  // change between pending and not pending does. A note without uploads counts as not pending.
  const pending = useSyncExternalStore(
    queue.items.subscribe,
    () => queue.items.get().get(noteId)?.some(isPendingItem) ?? false,
  )
  useUploadLeaveGuard({ pending, wait: () => queue.wait(noteId), cancel: () => queue.cancel(noteId) })
}
