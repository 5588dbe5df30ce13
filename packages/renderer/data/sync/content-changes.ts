import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import type { ContentWindowChange } from '#shared/ipc/content-windows'
import { createListeners } from '#shared/state/listeners'
import type { Note } from '../notes/model/note'

export interface ContentChangeOptions {
  /** This window has not updated its own cache and is to read the content again. */
  readonly invalidateLocal?: boolean
  /** The note as the backend confirmed it. */
  readonly confirmedNote?: Note
}

/** `local` is null for a change that another window made. */
export type ContentChangeListener = (
  change: ContentWindowChange,
  local: (ContentChangeOptions & { readonly token: string }) | null,
) => void

const listeners = createListeners<Parameters<ContentChangeListener>>()

/** Tells this window's listeners of a change to a note or chat, then the other windows. */
export function announceContentChange(
  token: string,
  change: ContentWindowChange,
  options?: ContentChangeOptions,
): void {
  listeners.emit(change, { ...options, token })
  getDesktopBridge()
    ?.contentWindows.notifyChange(change, token)
    .then(unwrapIpcResult)
    .catch((error: unknown) => reportRendererError(error, 'ipc', { level: 'warning', scope: 'content-change' }))
}

export function subscribeContentChanges(listener: ContentChangeListener): () => void {
  const stopLocal = listeners.add(listener)
  const stopRemote = getDesktopBridge()?.contentWindows.onContentChanged((change) => listener(change, null))
  return () => {
    stopLocal()
    stopRemote?.()
  }
}
