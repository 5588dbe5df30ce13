import { formatPlaybackTime } from '#renderer/data/notes/formats'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { useImageUrlRetry } from '#renderer/markdown/file-urls/use-image-url-retry'
import { markImage, markRemoveImage } from '#renderer/messages/audio-workspace'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { previewIdOf } from './reconcile-markers'

export type OnPreviewImage = (previewId: string, opener: HTMLElement) => void

export function markerImageLabel({ timestampSec, images }: NoteMarker, index: number): string {
  const position = images.length > 1 ? ` · ${index + 1}/${images.length}` : ''
  return `${markImage()} ${formatPlaybackTime(timestampSec)}${position}`
}

interface MarkerImagesProps {
  marker: NoteMarker
  /** Sets the size of a thumbnail. */
  className: string
  onPreview?: OnPreviewImage
  onRemove?(fileId: string): void
}

export function MarkerImages({ marker, className, onPreview, onRemove }: MarkerImagesProps) {
  return marker.images.map(({ id, url, fileId }, index) => (
    <div key={id} className="relative">
      <MarkerImageThumb
        url={url}
        label={markerImageLabel(marker, index)}
        className={className}
        onPreview={onPreview && ((opener) => onPreview(previewIdOf(marker.id, id), opener))}
      />
      {onRemove && fileId && (
        <Button
          variant="secondary"
          size="icon-xs"
          aria-label={markRemoveImage()}
          className="absolute -end-1.5 -top-1.5 rounded-full shadow-card after:absolute after:-inset-0.5"
          onClick={() => onRemove(fileId)}
        >
          <ControlIconClose />
        </Button>
      )}
    </div>
  ))
}

interface MarkerImageThumbProps {
  url: string
  label: string
  className: string
  onPreview?(opener: HTMLElement): void
}

function MarkerImageThumb({ url, label, className, onPreview }: MarkerImageThumbProps) {
  const { src, onError } = useImageUrlRetry(url)
  return (
    <button
      type="button"
      aria-label={label}
      disabled={onPreview === undefined}
      className={joinClassNames(
        'block overflow-hidden rounded-sm bg-foreground/7 outline-ring focus-visible:outline-2 focus-visible:outline-offset-2 enabled:cursor-zoom-in',
        className,
      )}
      onClick={({ currentTarget }) => onPreview?.(currentTarget)}
    >
      {src && (
        <img src={src} alt="" loading="lazy" decoding="async" className="size-full object-cover" onError={onError} />
      )}
    </button>
  )
}
