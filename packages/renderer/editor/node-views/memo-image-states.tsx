/*
 * Draws the states of an image node that has something to show: the finished picture, a running
 * upload and a failed one. The last two share `CoveredPreview`, which lays their controls over the
 * local picture. The components keep no state and report clicks through their props, so the caller
 * decides what is shown and when.
 */
import type { ReactNode } from 'react'
import { TextPicture } from '#renderer/markdown/pictures/text-picture'
import { editorDelete, editorImageUploadFailed } from '#renderer/messages/editor'
import { uiCancel, uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import { AlertGlyph, CrossGlyph, RetryGlyph } from '../editor-glyphs'

const MAX_MESSAGE_LENGTH = 60

/**
 * `data-selected` falls back to undefined because React would write false as the string "false",
 * and the attribute would then still be present.
 */
export function MemoImageDisplay(props: { src: string; alt: string; selected: boolean; onSelectNode(): void }) {
  return (
    <span data-testid="image-display" className="image-display" data-selected={props.selected || undefined}>
      <TextPicture remember src={props.src} alt={props.alt} draggable={false} onClick={props.onSelectNode} />
    </span>
  )
}

/** The local picture with a layer over it. */
function CoveredPreview(props: { testId: string; blobUrl: string; dimmed?: boolean; children: ReactNode }) {
  // The picture sets the height within the limits of the classes. The layer is positioned
  // absolutely, so long content does not stretch the box. `blobUrl` belongs to the caller and must
  // stay valid until the picture has loaded.
  return (
    <span
      data-testid={props.testId}
      className="relative block min-h-40 overflow-hidden rounded-lg border border-border"
    >
      <img src={props.blobUrl} alt="" className={`mx-auto max-h-60 ${props.dimmed ? 'opacity-50 grayscale' : ''}`} />
      <span className="absolute inset-0 flex flex-col items-center justify-center gap-1 bg-background/75 p-4 text-center text-row backdrop-blur-xs">
        {props.children}
      </span>
    </span>
  )
}

/**
 * Shows that the upload is running but not how far it is, as no progress is passed in.
 */
export function MemoImageUploadingState(props: { blobUrl: string; fileName: string; onCancel(): void }) {
  return (
    <CoveredPreview testId="image-uploading" blobUrl={props.blobUrl}>
      <Spinner data-testid="image-uploading-spinner" />
      <span className="max-w-full truncate">{props.fileName}</span>
      <Button
        variant="ghost"
        size="icon"
        data-testid="image-uploading-cancel"
        className="absolute end-2 top-2"
        title={uiCancel()}
        onClick={props.onCancel}
      >
        <CrossGlyph />
      </Button>
    </CoveredPreview>
  )
}

interface MemoImageErrorStateProps {
  blobUrl: string
  /**
   * Replaces the general heading for a failed upload.
   */
  title?: string
  errorMessage: string
  /**
   * When false, the retry button is left out and deleting is the one action offered.
   */
  canRetry: boolean
  onRetry(): void
  onDelete(): void
}

export function MemoImageErrorState({
  blobUrl,
  title,
  errorMessage,
  canRetry,
  onRetry,
  onDelete,
}: MemoImageErrorStateProps) {
  // A message of 61 characters or more is cut to its first 60 plus an ellipsis. An empty one gets
  // no line at all.
  const message =
    errorMessage.length > MAX_MESSAGE_LENGTH ? `${errorMessage.slice(0, MAX_MESSAGE_LENGTH)}…` : errorMessage
  return (
    <CoveredPreview testId="image-error" blobUrl={blobUrl} dimmed>
      <AlertGlyph className="size-5 text-destructive" />
      <span role="status" className="font-medium">
        {title ?? editorImageUploadFailed()}
      </span>
      {message !== '' && <span className="text-muted-foreground">{message}</span>}
      <span className="mt-2 flex gap-2">
        {canRetry && (
          <Button variant="outline" data-testid="image-error-retry" onClick={onRetry}>
            <RetryGlyph />
            {uiRetry()}
          </Button>
        )}
        <Button variant="outline" data-testid="image-error-delete" onClick={onDelete}>
          <CrossGlyph />
          {editorDelete()}
        </Button>
      </span>
    </CoveredPreview>
  )
}
