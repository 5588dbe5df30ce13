import type { ClipboardEvent, ComponentProps, ReactNode, Ref } from 'react'
import { pastedFiles } from '#renderer/foundation/browser/clipboard'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { ScrollArea } from '#renderer/ui/scroll-area'

interface NoteSurfaceProps extends ComponentProps<'div'> {
  /** Takes the files of a paste. Without it, they go to the text with the caret, which cannot hold them. */
  onPasteFiles?: ((files: File[]) => void) | undefined
}

export function NoteSurface({ className, onPasteFiles, ...props }: NoteSurfaceProps) {
  function takeFiles(event: ClipboardEvent): void {
    const files = pastedFiles(event.clipboardData)
    if (onPasteFiles === undefined || files.length === 0) return
    event.preventDefault()
    event.stopPropagation()
    onPasteFiles(files)
  }

  return (
    <div
      data-slot="note-surface"
      className={joinClassNames('relative flex min-h-0 flex-1 flex-col overflow-hidden', className)}
      onPasteCapture={takeFiles}
      {...props}
    />
  )
}

interface NoteSurfaceBodyProps {
  /** A CSS length that stays free below the content. */
  bottomInset?: string
  viewportRef?: Ref<HTMLDivElement>
  scrollId?: string
  children: ReactNode
}

/** The scrolling text column. The browser's scroll anchoring is off because the memo list has its own. */
export function NoteSurfaceBody({ bottomInset = '24px', children, ...props }: NoteSurfaceBodyProps) {
  return (
    <ScrollArea className="min-h-0 flex-1" viewportClassName="[overflow-anchor:none]" {...props}>
      <div data-slot="note-surface-body" className="mx-auto max-w-180 px-6 pt-3" style={{ paddingBottom: bottomInset }}>
        {children}
      </div>
    </ScrollArea>
  )
}
