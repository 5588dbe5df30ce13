import { createPortal } from 'react-dom'
import { dropInvitation, dropRefused } from '#renderer/messages/attachments'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { DragPreview } from './drop-targets'

export function DropHighlight({
  rect,
  overlaySpec: { inset = 0, radius, variant },
  unsupported,
}: Omit<DragPreview, 'target'>) {
  const box = {
    left: rect.left + inset,
    top: rect.top + inset,
    width: Math.max(0, rect.width - 2 * inset),
    height: Math.max(0, rect.height - 2 * inset),
    borderRadius: radius,
  }
  return createPortal(
    <div
      aria-hidden="true"
      data-slot="drop-highlight"
      data-unsupported={unsupported ? '' : undefined}
      style={box}
      className={joinClassNames(
        'pointer-events-none fixed z-toast grid place-items-center border-2 border-dashed transition-opacity duration-150 starting:opacity-0',
        unsupported ? 'border-input bg-input/10 text-muted-foreground' : 'border-drop bg-drop/10 text-drop',
      )}
    >
      {(variant === 'detail' || variant === 'drawer') && (
        <span className="rounded-lg bg-popover px-3 py-2 text-sm font-medium shadow-popover">
          {unsupported ? dropRefused() : dropInvitation()}
        </span>
      )}
    </div>,
    document.body,
  )
}
