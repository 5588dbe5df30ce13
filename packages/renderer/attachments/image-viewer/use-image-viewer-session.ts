import { type RefObject, useCallback, useEffect, useState } from 'react'
import type { FileUrlResolver } from '#renderer/markdown/file-urls/account-file-urls'
import { imageRemoved } from '#renderer/messages/file-preview'
import { toastApi } from '#renderer/ui/toast-api'
import {
  NO_RETIREMENTS,
  nextFileIdRevision,
  type Retirements,
  reconcileViewerSession,
  type ViewerSessionState,
} from './viewer-session-state'

export interface ImagePreviewItem {
  readonly id: string
  readonly src: string
  readonly alt: string
  /** Given for an account file, whose URL can be refreshed. */
  readonly fileId?: string | null
  readonly download: { readonly name: string }
}

export interface ImageViewerProps {
  readonly items: readonly ImagePreviewItem[]
  readonly refresh: FileUrlResolver | undefined
  readonly activeId: string | null
  onActiveIdChange(id: string | null): void
  /** The first of these that is still in the document gets the focus back. */
  readonly returnFocus: readonly HTMLElement[]
  readonly fallbackFocusRef: RefObject<HTMLElement | null> | undefined
}

interface ImageViewerSessionOptions {
  items: readonly ImagePreviewItem[]
  refresh?: FileUrlResolver
  retirements?: Retirements
  fallbackFocusRef?: RefObject<HTMLElement | null>
  active?: boolean
}

export function useFileIdRevision(ids: readonly string[]): Retirements {
  const [value, setValue] = useState(() => nextFileIdRevision(NO_RETIREMENTS, ids))
  const next = nextFileIdRevision(value, ids)
  if (next !== value) setValue(next)
  return next
}

/** Spread `viewer` onto `ImagePreviewViewer`. */
export function useImageViewerSession(options: ImageViewerSessionOptions) {
  const { refresh, retirements = NO_RETIREMENTS, fallbackFocusRef, active = true } = options
  const items = active ? options.items : []
  const [returnFocus, setReturnFocus] = useState<readonly HTMLElement[]>([])
  const [stored, setState] = useState<ViewerSessionState>({ activeId: null, retirements, notices: 0 })
  const state = reconcileViewerSession(stored, items, retirements)
  if (state !== stored) setState(state)

  useEffect(() => {
    if (state.notices > 0) toastApi.info(imageRemoved())
  }, [state.notices])

  const show = useCallback((activeId: string | null) => setState((last) => ({ ...last, activeId })), [])
  const close = useCallback(() => show(null), [show])
  const open = useCallback(
    (id: string, opener?: HTMLElement | null) => {
      setReturnFocus(focusTargetsOf(opener))
      show(id)
    },
    [show],
  )

  const viewer: ImageViewerProps = {
    items,
    refresh,
    activeId: state.activeId,
    onActiveIdChange: show,
    returnFocus,
    fallbackFocusRef,
  }
  return { open, close, viewer }
}

function focusTargetsOf(element: HTMLElement | null | undefined): HTMLElement[] {
  if (!element) return []
  return [element, ...focusTargetsOf(element.parentElement?.closest<HTMLElement>('[data-image-preview-source]'))]
}
