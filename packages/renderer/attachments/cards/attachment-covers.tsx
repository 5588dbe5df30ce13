import { useState } from 'react'
import type { FileUrlRefresher } from '#renderer/markdown/file-urls/use-file-content'
import { AttachmentKindCover, type CoverKind } from './attachment-kind-cover'
import { usePdfFirstPageThumbnail } from './pdf-first-page-thumbnail'

interface AttachmentCoverProps {
  url: string
  kind: CoverKind
  refreshUrl: FileUrlRefresher | undefined
}

export function AttachmentCover({ url, kind, refreshUrl }: AttachmentCoverProps) {
  const { ref, dataUrl } = usePdfFirstPageThumbnail(kind === 'pdf' ? url : null, refreshUrl)
  return (
    <span ref={ref} className="block size-full overflow-clip">
      {dataUrl ? (
        // Large enough for the badge to lie in the page's margin.
        <img
          src={dataUrl}
          alt=""
          draggable={false}
          className="size-full origin-top-left scale-200 object-cover object-top"
        />
      ) : (
        <AttachmentKindCover kind={kind} />
      )}
    </span>
  )
}

/** Falls back to the kind's drawing when there is no picture or it does not load. Another URL is tried again. */
export function PictureCover({ url, alt, kind }: { url: string | null; alt: string; kind: CoverKind }) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null)
  if (!url || url === failedUrl) return <AttachmentKindCover kind={kind} />
  return (
    <img
      src={url}
      alt={alt}
      loading="lazy"
      decoding="async"
      draggable={false}
      referrerPolicy="no-referrer"
      className="size-full object-cover"
      onError={() => setFailedUrl(url)}
    />
  )
}
