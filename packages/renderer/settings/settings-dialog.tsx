import { useState } from 'react'
import { useLocale } from '#renderer/messages/locale'
import { settingsTitle } from '#renderer/messages/settings'
import { uiClose } from '#renderer/messages/ui'
import type { SettingsSectionId } from '#renderer/shell/settings-parts/section-ids'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent } from '#renderer/ui/dialog'
import { Drawer, DrawerContent, DrawerFooter, DrawerHeader, DrawerTitle } from '#renderer/ui/drawer'
import { SettingsPanel } from './settings-panel'

const NARROW_VIEWPORT_PX = 768

interface SettingsDialogProps {
  readonly open: boolean
  readonly onOpenChange: (open: boolean) => void
  readonly initialSection?: SettingsSectionId
}

/** Measured at each opening, so that a resize never swaps an open surface. */
function useIsNarrowAtOpening(open: boolean): boolean {
  const [last, setLast] = useState({ open: false, isNarrow: false })
  if (last.open !== open) setLast({ open, isNarrow: open ? window.innerWidth < NARROW_VIEWPORT_PX : last.isNarrow })
  return last.isNarrow
}

/** The settings in a browser, which has no settings window. */
export function SettingsDialog({ open, onOpenChange, initialSection }: SettingsDialogProps) {
  useLocale()
  const isNarrow = useIsNarrowAtOpening(open)
  const close = () => onOpenChange(false)
  const panel = <SettingsPanel initialSection={initialSection} onClose={close} />

  if (isNarrow) {
    return (
      <Drawer open={open} onOpenChange={(next) => onOpenChange(next)}>
        <DrawerContent borderRadius="32px" className="h-[90dvh] max-h-none">
          <DrawerHeader>
            <DrawerTitle>{settingsTitle()}</DrawerTitle>
          </DrawerHeader>
          {/* From edge to edge: a phone has no room for two margins. */}
          <div className="-mx-4 min-h-0 flex-1">{panel}</div>
          <DrawerFooter>
            <Button variant="outline" size="lg" onClick={close}>
              {uiClose()}
            </Button>
          </DrawerFooter>
        </DrawerContent>
      </Drawer>
    )
  }
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent
        aria-label={settingsTitle()}
        showCloseButton={false}
        className="h-160 gap-0 overflow-hidden p-0 sm:max-w-200"
      >
        {panel}
        <Button variant="outline" size="lg" className="m-3 md:hidden" onClick={close}>
          {uiClose()}
        </Button>
      </DialogContent>
    </Dialog>
  )
}
