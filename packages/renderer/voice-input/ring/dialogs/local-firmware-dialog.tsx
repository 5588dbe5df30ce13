import {
  ringChoosePackage,
  ringLocalFirmwareDetail,
  ringLocalFirmwareTitle,
  ringLocalFirmwareWarning,
} from '#renderer/messages/ring-firmware'
import { uiCancel } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'

interface RingLocalFirmwareDialogProps {
  readonly open: boolean
  readonly onClose: () => void
  readonly onConfirm: () => void
}

export function RingLocalFirmwareDialog({ open, onClose, onConfirm }: RingLocalFirmwareDialogProps) {
  return (
    <Dialog open={open} onOpenChange={(isOpen) => isOpen || onClose()}>
      <DialogContent>
        <div data-slot="ring-local-firmware-dialog" className="flex flex-col gap-4">
          <DialogHeader>
            <DialogTitle>{ringLocalFirmwareTitle()}</DialogTitle>
            <DialogDescription>{ringLocalFirmwareDetail()}</DialogDescription>
          </DialogHeader>
          <p className="rounded-md bg-warning-mark/12 px-3 py-2 text-xs/relaxed text-warning">
            {ringLocalFirmwareWarning()}
          </p>
          <DialogFooter>
            <Button variant="outline" size="lg" onClick={onClose}>
              {uiCancel()}
            </Button>
            <Button size="lg" onClick={onConfirm}>
              {ringChoosePackage()}
            </Button>
          </DialogFooter>
        </div>
      </DialogContent>
    </Dialog>
  )
}
