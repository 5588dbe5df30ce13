/*
 * Shows a fixed notice whose open state belongs to the caller, so the dialog stays up until the
 * caller reacts to `onOpenChange`.
 */
import { transcribeTooLong, transcribeTooLongTitle } from '#renderer/messages/audio-workspace'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'

/** Says why an audio over the length limit cannot be transcribed. */
export function AudioNoticeDialog({ open, onOpenChange }: { open: boolean; onOpenChange(open: boolean): void }) {
  // The corner close button is turned off because the footer has one.
  return (
    <Dialog open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <DialogContent data-audio-workspace="" showCloseButton={false}>
        <DialogHeader>
          <DialogTitle>{transcribeTooLongTitle()}</DialogTitle>
          <DialogDescription>{transcribeTooLong()}</DialogDescription>
        </DialogHeader>
        <DialogFooter showCloseButton />
      </DialogContent>
    </Dialog>
  )
}
