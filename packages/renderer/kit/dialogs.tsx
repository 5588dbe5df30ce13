import { useRef, useState } from 'react'
import { Button } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#renderer/ui/dialog'
import { Drawer, DrawerContent, DrawerDescription, DrawerFooter, DrawerHeader, DrawerTitle } from '#renderer/ui/drawer'
import { DrawerConfirmDialog } from '#renderer/ui/drawer-confirm-dialog'
import { Input } from '#renderer/ui/input'
import { Plate, Row } from './plate'

export function DialogsPlate() {
  return (
    <Plate title="Dialogs and drawers" className="col-span-7">
      <Row label="Dialog">
        <RenameDialog />
        <PendingConfirmation />
      </Row>
      <Row label="Drawer">
        {(['bottom', 'top', 'left', 'right'] as const).map((direction) => (
          <DrawerSpecimen key={direction} direction={direction} />
        ))}
      </Row>
    </Plate>
  )
}

function RenameDialog() {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <Dialog open={isOpen} onOpenChange={(open) => setIsOpen(open)}>
      <DialogTrigger asChild>
        <Button variant="outline">Rename folder</Button>
      </DialogTrigger>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Rename folder</DialogTitle>
          <DialogDescription>The notes in it stay where they are.</DialogDescription>
        </DialogHeader>
        <Input aria-label="Name" defaultValue="Tide mill exhibition" />
        <DialogFooter showCloseButton>
          <Dialog>
            <DialogTrigger asChild>
              <Button variant="ghost">About names</Button>
            </DialogTrigger>
            <DialogContent>
              <DialogTitle>Names may be 50 characters long</DialogTitle>
            </DialogContent>
          </Dialog>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

function PendingConfirmation() {
  const [isOpen, setIsOpen] = useState(false)
  const [isPending, setIsPending] = useState(false)
  const open = (next: boolean) => {
    setIsOpen(next)
    setIsPending(false)
  }
  return (
    <>
      <Button variant="outline" onClick={() => open(true)}>
        Papierkorb leeren
      </Button>
      <ConfirmDialog
        open={isOpen}
        title="Papierkorb leeren? 12 Notizen werden endgültig gelöscht."
        description="Die zugehörigen Aufnahmen und Sicherungskopien lassen sich danach nicht wiederherstellen."
        confirmLabel="Papierkorb leeren"
        isPending={isPending}
        onOpenChange={open}
        onConfirm={() => setIsPending(true)}
      />
    </>
  )
}

function DrawerSpecimen({ direction }: { direction: 'bottom' | 'top' | 'left' | 'right' }) {
  const [isOpen, setIsOpen] = useState(false)
  const [isConfirming, setIsConfirming] = useState(false)
  const discardButton = useRef<HTMLButtonElement>(null)
  return (
    <>
      <Button variant="outline" onClick={() => setIsOpen(true)}>
        {direction}
      </Button>
      <Drawer direction={direction} open={isOpen} onOpenChange={(open) => setIsOpen(open)}>
        <DrawerContent borderRadius={direction === 'bottom' ? '32px' : undefined}>
          <DrawerHeader>
            <DrawerTitle>Recording settings</DrawerTitle>
            <DrawerDescription>They hold from the next recording on.</DrawerDescription>
          </DrawerHeader>
          <DrawerFooter>
            <Button ref={discardButton} variant="destructive" onClick={() => setIsConfirming(true)}>
              Discard recording
            </Button>
            <Dialog>
              <DialogTrigger asChild>
                <Button variant="secondary">What is kept?</Button>
              </DialogTrigger>
              <DialogContent>
                <DialogTitle>Everything until now is kept on this Mac</DialogTitle>
              </DialogContent>
            </Dialog>
          </DrawerFooter>
          <DrawerConfirmDialog
            open={isConfirming}
            title="Discard this recording?"
            description="42 minutes will be lost."
            confirmLabel="Discard recording"
            returnFocusRef={discardButton}
            onOpenChange={setIsConfirming}
            onConfirm={() => setIsConfirming(false)}
          />
        </DrawerContent>
      </Drawer>
    </>
  )
}
