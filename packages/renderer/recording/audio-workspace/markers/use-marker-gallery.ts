import type { RefObject } from 'react'
import { useFileIdRevision, useImageViewerSession } from '#renderer/attachments/image-viewer/use-image-viewer-session'
import { useAccessToken } from '#renderer/foundation/session/session'
import { useAccountFileUrlResolver } from '#renderer/markdown/file-urls/account-file-urls'
import { markerImageLabel } from './marker-images'
import type { MarkersState } from './markers-state'
import { previewIdOf } from './reconcile-markers'

/** One image viewer for the pictures of all markers. */
export function useMarkerGallery(
  { markers, ambiguousPreviewIds }: MarkersState,
  fallbackFocusRef: RefObject<HTMLElement | null>,
) {
  const items = markers.flatMap((marker) =>
    marker.images.map(({ id, url, fileId }, index) => ({
      id: previewIdOf(marker.id, id),
      src: url,
      alt: markerImageLabel(marker, index),
      fileId,
      download: { name: '' },
    })),
  )
  const refresh = useAccountFileUrlResolver(useAccessToken())
  return useImageViewerSession({
    items,
    refresh,
    retirements: useFileIdRevision(ambiguousPreviewIds),
    fallbackFocusRef,
  })
}
