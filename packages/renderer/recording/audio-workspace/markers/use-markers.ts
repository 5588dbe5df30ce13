import { useQueryClient } from '@tanstack/react-query'
import { useLayoutEffect, useState } from 'react'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import { useStore } from '#renderer/foundation/browser/use-store'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { useSaveLeaveGuard } from '#renderer/shell/leave/leave-participants'
import type { MemoAudioAccess } from '../memo-audio-access'
import { createMarkerImageFiles } from './marker-image-files'
import { createMarkerStore } from './marker-store'
import { hasUnsavedMarkers } from './markers-state'

/** The caller is mounted for one audio. Leaving it saves the open drafts first. */
export function useMarkers(memo: MemoAudioAccess, incoming: readonly NoteMarker[]) {
  const client = useQueryClient()
  const [store] = useState(() =>
    createMarkerStore({
      memo,
      files: createMarkerImageFiles(client, memo.target),
      markers: incoming,
      createId: () => crypto.randomUUID().replaceAll('-', ''),
      showFailure: showApiErrorToast,
    }),
  )
  useLayoutEffect(() => store.reconcile(incoming), [store, incoming])
  useLayoutEffect(() => store.detach, [store])
  const state = useStore(store.state)
  useSaveLeaveGuard(hasUnsavedMarkers(state) ? { save: store.flush, discard: store.discard } : null)
  return { store, state }
}
