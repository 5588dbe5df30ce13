import { useEffect, useState } from 'react'
import { useFileIdRevision, useImageViewerSession } from '#renderer/attachments/image-viewer/use-image-viewer-session'
import { FileTypeIcon } from '#renderer/attachments/preview/file-type-icon'
import { toThumbnailUrl } from '#renderer/markdown/file-urls/use-image-url-retry'
import { mayLoadPicture } from '#renderer/markdown/pictures/picture-rule'
import { HeldPicture, useMayLoadPicture } from '#renderer/markdown/pictures/text-picture'
import { markdownImageLoadFailed } from '#renderer/messages/markdown'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { ReplyImage } from '../engine/reply-cards'
import { useChatActions } from '../messages/chat-actions'
import { imageKeyOf } from './reconcile-image-cards'

/**
 * Tries the thumbnail, then the full image, then both once more with a freshly signed URL. An address that may not load
 * is not tried: it can stand beside the id of one of the user's own files.
 */
export function useChatImageSource(address: string, fileId: string | undefined) {
  const { refreshFile } = useChatActions()
  const start = { address, url: address, failures: 0, isRefreshed: false }
  const [state, setState] = useState(start)
  if (state.address !== address) setState(start)

  const mayLoad = useMayLoadPicture(state.url)
  const candidates = mayLoad ? [...new Set([toThumbnailUrl(state.url), state.url])].filter(Boolean) : []
  const src = candidates[state.failures]
  const pending = src === undefined && !state.isRefreshed && fileId !== undefined && refreshFile !== undefined

  useEffect(() => {
    if (!pending) return
    const controller = new AbortController()
    const finish = (change: { url?: string; failures?: number }) => {
      if (!controller.signal.aborted) setState((last) => ({ ...last, ...change, isRefreshed: true }))
    }
    refreshFile(fileId, controller.signal, true).then(
      (url) => finish({ url, failures: 0 }),
      () => finish({}),
    )
    return () => controller.abort()
  }, [pending, fileId, refreshFile])

  return {
    src,
    pending,
    isHeld: !mayLoad && !pending,
    onError: () => setState((last) => ({ ...last, failures: last.failures + 1 })),
  }
}

/** The viewer of a group of images. It closes with a notice when the image that it shows leaves the group. */
export function useChatImageViewer(images: readonly ReplyImage[]) {
  const ids = images.map(imageKeyOf)
  const [last, setLast] = useState({ ids, retiredIds: [] as string[] })
  const isSame = JSON.stringify(last.ids) === JSON.stringify(ids)
  const known = isSame ? last : { ids, retiredIds: last.ids.filter((id) => !ids.includes(id)) }
  if (known !== last) setLast(known)

  const { open, viewer } = useImageViewerSession({
    items: images
      .filter(({ fileId, url }) => fileId !== undefined || mayLoadPicture(url))
      .map((image) => ({
        id: imageKeyOf(image),
        // Without one, the viewer asks for a signed URL.
        src: mayLoadPicture(image.url) ? image.url : '',
        alt: image.filename,
        fileId: image.fileId,
        download: { name: image.filename },
      })),
    refresh: useChatActions().refreshFile,
    retirements: useFileIdRevision(known.retiredIds),
  })
  return { viewer, openImage: (image: ReplyImage, opener: HTMLElement) => open(imageKeyOf(image), opener) }
}

export function ReplyImageGallery({
  images,
  onOpen,
}: {
  images: readonly ReplyImage[]
  onOpen(image: ReplyImage, opener: HTMLElement): void
}) {
  return (
    <div className={joinClassNames('grid max-w-130 gap-2', images.length > 1 && 'grid-cols-2')}>
      {images.map((image) => (
        <ChatImageButton
          key={imageKeyOf(image)}
          image={image}
          isTile={images.length > 1}
          onOpen={(opener) => onOpen(image, opener)}
        />
      ))}
    </div>
  )
}

function ChatImageButton({
  image,
  isTile,
  onOpen,
}: {
  image: ReplyImage
  isTile: boolean
  onOpen(opener: HTMLElement): void
}) {
  const { src, pending, isHeld, onError } = useChatImageSource(image.url, image.fileId)
  const [loadedSrc, setLoadedSrc] = useState<string>()
  const isLoaded = src !== undefined && loadedSrc === src
  const hasFailed = src === undefined && !pending
  if (isHeld && image.url !== '') return <HeldPicture address={image.url} alt={image.filename} />
  return (
    <button
      type="button"
      aria-label={image.filename}
      className={joinClassNames(
        'overflow-hidden rounded-[12px] bg-muted outline-ring outline-offset-2 transition-[scale] focus-visible:outline-2 motion-safe:active:scale-99',
        isTile ? 'aspect-square' : isLoaded ? 'justify-self-start' : 'aspect-video',
        !isLoaded && !hasFailed && 'motion-safe:animate-pulse',
      )}
      onClick={(event) => onOpen(event.currentTarget)}
    >
      {src !== undefined && (
        <img
          src={src}
          alt=""
          loading="lazy"
          decoding="async"
          className={joinClassNames(
            'transition-opacity duration-300',
            isTile ? 'size-full object-cover' : 'max-h-110',
            !isLoaded && 'opacity-0',
          )}
          onLoad={() => setLoadedSrc(src)}
          onError={onError}
        />
      )}
      {hasFailed && (
        <span className="flex flex-col items-center gap-2 p-3 text-xs text-muted-foreground">
          <FileTypeIcon kind="image" />
          {markdownImageLoadFailed()}
        </span>
      )}
    </button>
  )
}

/** An image inside the text of a reply. */
export function InlineReplyImage({ src, alt = '' }: { src?: string; alt?: string }) {
  const [outcome, setOutcome] = useState<'loaded' | 'failed'>()
  const mayLoad = useMayLoadPicture(src)
  if (!src) return null
  if (!mayLoad) return <HeldPicture address={src} alt={alt} />
  return (
    <span
      className={joinClassNames(
        'my-2 block max-w-130 overflow-hidden rounded-[12px]',
        !outcome && 'aspect-video bg-muted motion-safe:animate-pulse',
      )}
    >
      <img
        src={src}
        alt={alt}
        loading="lazy"
        decoding="async"
        referrerPolicy="no-referrer"
        className={joinClassNames(
          'rounded-[inherit] outline outline-foreground/10 -outline-offset-1 transition-opacity duration-500',
          outcome !== 'loaded' && 'opacity-0',
        )}
        onLoad={() => setOutcome('loaded')}
        onError={() => setOutcome('failed')}
      />
    </span>
  )
}
