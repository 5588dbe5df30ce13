import { useSyncExternalStore } from 'react'
import { createExternalStore } from '#renderer/foundation/browser/external-store'

export const UNFILED_DROP_ID = 'unfiled'
export const TOPIC_DROP_PREFIX = 'topic:'
export const TAG_DROP_PREFIX = 'tag:'

/** The drop id of the row that dragged notes are over, or on their way to. */
export const noteDropTarget = createExternalStore<string | null>(null)

/** The props of a sidebar row that takes dropped notes. */
export function useNoteDropTarget(dropId: string | undefined) {
  const isDropTarget = useSyncExternalStore(noteDropTarget.subscribe, () => noteDropTarget.get() === dropId)
  return { 'data-note-drop': dropId, isDropTarget }
}
