import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import {
  ringChoosePackage,
  ringLocalFirmwareDetail,
  ringLocalFirmwareTitle,
  ringLocalFirmwareWarning,
} from '#renderer/messages/ring-firmware'
import { uiCancel } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import type { RingView } from '#shared/ring-domain/ring-snapshot'
import { ringDisplayName } from '../ring-view'

interface RingLocalFirmwareDialogProps {
  readonly target: RingView | null
  readonly onClose: () => void
  readonly onConfirm: () => void
}

export function RingLocalFirmwareDialog({ target, onClose, onConfirm }: RingLocalFirmwareDialogProps) {
  const ring = useRetainedValue(target)
  return (
    <Dialog open={target !== null} onOpenChange={(isOpen) => isOpen || onClose()}>
      <DialogContent>
        <div data-slot="ring-local-firmware-dialog" className="flex flex-col gap-4">
          <DialogHeader>
            <DialogTitle>{ringLocalFirmwareTitle({ name: ringDisplayName(ring) })}</DialogTitle>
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
