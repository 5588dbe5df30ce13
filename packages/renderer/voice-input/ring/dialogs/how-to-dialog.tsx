import { ringGotIt, ringHowTo } from '#renderer/messages/ring'
import { Button } from '#renderer/ui/button'
import { RingDeviceVisual } from '../picture/ring-device-visual'
import { RingDialogFooter, RingDialogFrame, RingDialogHeader, RingUsageHints } from './dialog-frame'

export function RingHowToDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  return (
    <RingDialogFrame open={open} onClose={onClose} slot="ring-howto-dialog">
      <RingDeviceVisual />
      <RingDialogHeader title={ringHowTo()} />
      <RingUsageHints />
      <RingDialogFooter>
        <Button size="lg" onClick={onClose}>
          {ringGotIt()}
        </Button>
      </RingDialogFooter>
    </RingDialogFrame>
  )
}
