import { useState } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import type { ImageViewerProps } from './use-image-viewer-session'

const ViewerDialog = lazyPiece(async () => (await import('./viewer-dialog')).ViewerDialog)

/** The full-window preview of a session's images. Its code loads when the first image opens. */
export function ImagePreviewViewer(props: ImageViewerProps) {
  const [wasOpened, setOpened] = useState(false)
  if (props.activeId !== null && !wasOpened) setOpened(true)
  const { activeId, onActiveIdChange } = props
  return wasOpened && <ViewerDialog {...props} open={activeId !== null} onClose={() => onActiveIdChange(null)} />
}
