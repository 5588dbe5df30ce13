import { sidePanel } from '#renderer/messages/workspace'
import { Drawer, DrawerContent, DrawerTitle } from '#renderer/ui/drawer'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { PanelContent, type PanelDescriptor } from '../columns/panel-registry'

interface MobilePanelSheetProps {
  panel: PanelDescriptor
  open: boolean
  collapsible: boolean
  onOpen(): void
  onClose(): void
}

function sheetHeight(hint: PanelDescriptor['mobileHeight'] = 0.85): string | number {
  return typeof hint === 'number' && hint <= 1 ? `${hint * 100}dvh` : hint
}

export function MobilePanelSheet({ panel, open, collapsible, onOpen, onClose }: MobilePanelSheetProps) {
  return (
    <Drawer
      open={open}
      disablePointerDismissal={!collapsible}
      onOpenChange={(isOpen) => (isOpen || !collapsible ? onOpen() : onClose())}
    >
      <DrawerContent
        data-panel-side={panel.panelId}
        borderRadius="var(--radius-sheet)"
        style={{ height: sheetHeight(panel.mobileHeight) }}
        className={joinClassNames('max-h-[calc(100dvh-env(safe-area-inset-top))]', panel.className)}
      >
        <DrawerTitle className="sr-only">{sidePanel()}</DrawerTitle>
        <div className="flex min-h-0 flex-1 flex-col">
          <PanelContent panel={panel} />
        </div>
      </DrawerContent>
    </Drawer>
  )
}
