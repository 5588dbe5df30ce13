import { lazy, Suspense, useState } from 'react'
import type { ImageViewerProps } from './use-image-viewer-session'

const ViewerDialog = lazy(async () => ({ default: (await import('./viewer-dialog')).ViewerDialog }))

/** The full-window preview of a session's images. Its code loads when the first image opens. */
export function ImagePreviewViewer(props: ImageViewerProps) {
  const [wasOpened, setOpened] = useState(false)
  if (props.activeId !== null && !wasOpened) setOpened(true)
  return <Suspense>{wasOpened && <ViewerDialog {...props} />}</Suspense>
}
