/*
 * Draws one upload as a tile that fills its container. A failed item gets its error text with a
 * bar of buttons; an item in any other status gets a progress ring over a preview of the picture,
 * or over its file name. The tile keeps no upload state of its own: the item comes in through
 * props, and clicks go back out through onRetry and onRemove.
 */
import { useObjectUrl } from '#renderer/foundation/browser/use-object-url'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/attachments'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { AlertGlyph } from '../attachment-glyphs'
import { UploadProgressRing } from '../cards/upload-progress-ring'
import { describeUpload } from './describe-upload'
import { isRemovableItem, progressOf, type UploadItem } from './upload-items'

/**
 * Shared by both buttons in the bar of a failed tile. The retry button adds grow-3, so the two
 * split the width three to one; without a retry button the remove button fills the bar. The
 * negative offset draws the focus outline inside the button's edge.
 */
const BAR_BUTTON = 'h-7 flex-1 rounded-none focus-visible:-outline-offset-2'
/** Not SVG: as an object URL it would be a document of our own origin. */
const SHOWN_PICTURES = /^image\/(?:png|jpeg|gif|webp)$/

interface UploadTileProps {
  item: UploadItem
  onRetry(): void
  onRemove(): void
}

/**
 * The retryable flag is read here, where the status check has narrowed the item, and handed on as
 * canRetry because FailedTile receives the item under the wide UploadItem type.
 */
export function UploadTile(props: UploadTileProps) {
  return props.item.status === 'failed' ? (
    <FailedTile {...props} canRetry={props.item.retryable} />
  ) : (
    <ProgressTile {...props} />
  )
}

function ProgressTile({ item, onRemove }: UploadTileProps) {
  const { name, type } = item.file
  // The hook has to run on every render, so a file that may not be shown is passed as null instead
  // of skipping the call. For example, image/png gets a preview while image/svg+xml does not, and
  // the tile then shows the name.
  const picture = useObjectUrl(SHOWN_PICTURES.test(type) ? item.file : null)
  // A fraction, turned into whole percent below. Rounding down means 0.999 is announced as 99, and
  // 100 appears only once the fraction reaches 1.
  const progress = progressOf(item)
  return (
    <div data-tip={name} className="relative size-full min-h-0 min-w-0 text-white">
      {picture && <img src={picture} alt="" decoding="async" className="size-full object-cover" />}
      <div
        role="progressbar"
        aria-label={name}
        aria-valuenow={Math.floor(progress * 100)}
        aria-valuetext={describeUpload(item)}
        className="absolute inset-0 grid place-items-center bg-black/55"
      >
        <UploadProgressRing progress={progress} size={36} />
        {picture === undefined && (
          <span className="absolute inset-x-2 bottom-2 truncate text-center text-2xs">{name}</span>
        )}
      </div>
      {isRemovableItem(item) && (
        <Button
          size="icon-sm"
          aria-label={m.uploadRemoveNamed({ name })}
          className="absolute top-1 right-1 rounded-full bg-black/50 text-white hover:bg-black/70"
          onClick={onRemove}
        >
          <ControlIconClose />
        </Button>
      )}
    </div>
  )
}

/**
 * Unlike the progress tile, this one offers removal without asking isRemovableItem. The visible
 * message is cut after four lines, so the same text is also set as the tip.
 */
function FailedTile({ item, canRetry, onRetry, onRemove }: UploadTileProps & { canRetry: boolean }) {
  const { name } = item.file
  const text = describeUpload(item)
  return (
    <div className="flex size-full min-h-0 min-w-0 flex-col bg-card">
      <div role="alert" data-tip={text} className="min-h-0 flex-1 px-2 pt-1.5">
        <p className="flex items-center gap-1 text-xs font-medium text-foreground">
          <AlertGlyph className="size-3.5 shrink-0 text-destructive" />
          <span className="truncate">{name}</span>
        </p>
        <p className="mt-0.5 line-clamp-4 text-2xs leading-3.5 wrap-anywhere text-muted-foreground">{text}</p>
      </div>
      <div className="flex gap-px">
        {canRetry && (
          <Button
            variant="destructive"
            aria-label={uiRetry()}
            data-tip={uiRetry()}
            className={`${BAR_BUTTON} grow-3`}
            onClick={onRetry}
          >
            <InterfaceIconRefresh />
          </Button>
        )}
        <Button
          variant="destructive"
          aria-label={m.uploadRemoveNamed({ name })}
          className={BAR_BUTTON}
          onClick={onRemove}
        >
          <ControlIconClose />
        </Button>
      </div>
    </div>
  )
}
