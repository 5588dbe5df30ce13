import { type Ref, useState } from 'react'
import { Drawer, DrawerContent } from '#renderer/ui/drawer'
import { FilePreviewPanel } from './file-preview-panel'
import type { PreviewFile } from './preview-file'

interface FilePreviewDrawerProps {
  /** The drawer is open while there is a file. */
  file: PreviewFile | null
  onClose(): void
  contentRef?: Ref<HTMLDivElement>
  /** Returns what gets the focus once the drawer has closed, or false to leave the focus alone. */
  onCloseAutoFocus?(): HTMLElement | false
}

export function FilePreviewDrawer({ file, onClose, contentRef, onCloseAutoFocus }: FilePreviewDrawerProps) {
  // The last file stays while the drawer slides out.
  const [shown, setShown] = useState(file)
  if (file !== null && file !== shown) setShown(file)
  return (
    <Drawer direction="right" open={file !== null} onOpenChange={(open) => open || onClose()}>
      <DrawerContent
        ref={contentRef}
        aria-label={shown?.filename}
        finalFocus={onCloseAutoFocus}
        className="w-[92vw] p-2 sm:max-w-210"
      >
        <div className="min-h-0 flex-1 overflow-hidden rounded-xl">
          {shown && <FilePreviewPanel file={shown} onClose={onClose} />}
        </div>
      </DrawerContent>
    </Drawer>
  )
}
