import { useState } from 'react'
import { useRegisterHomeContent } from '#renderer/shell/columns/page-content'
import { usePanelRegistry, useRegisterWorkspacePanel } from '#renderer/shell/columns/panel-registry'
import { usePreviewClaim } from '#renderer/shell/columns/preview-claim'
import { useFrameLayout } from '#renderer/shell/columns/workspace-layout'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { useDraftLeaveGuard } from '#renderer/shell/leave/leave-participants'
import { usePageStack } from '#renderer/shell/page-stack'
import { Button } from '#renderer/ui/button'
import { Drawer, DrawerContent, DrawerTitle } from '#renderer/ui/drawer'
import { Input } from '#renderer/ui/input'
import { SurfaceHeader, SurfaceHeaderTitle } from '#renderer/ui/surface-header'

function Pane({ title, firstVisible }: { title: string; firstVisible?: boolean }) {
  return (
    <SurfaceHeader>
      <WorkspaceHeaderSpace firstVisible={firstVisible} />
      <SurfaceHeaderTitle>{title}</SurfaceHeaderTitle>
    </SurfaceHeader>
  )
}

function DraftLayer() {
  const [draft, setDraft] = useState('')
  useDraftLeaveGuard({ dirty: draft !== '', discard: () => setDraft('') })
  return (
    <>
      <Pane title="Layer" firstVisible />
      <div className="max-w-80 p-4">
        <Input aria-label="Draft" value={draft} onChange={(event) => setDraft(event.target.value)} />
      </div>
    </>
  )
}

/** A page that uses every column of the workspace frame. */
export function ColumnsPage() {
  const { layout, listBrowsing, setListBrowsing } = useFrameLayout()
  const { togglePanel } = usePanelRegistry()
  const { push } = usePageStack()
  const [isPreviewOpen, setIsPreviewOpen] = useState(false)
  const listWidth = layout?.listWidth ?? 0

  useRegisterHomeContent({ list: { open: true, width: 280 }, hasSelection: true })
  useRegisterWorkspacePanel({ panelId: 'kit', defaultOpen: false, render: () => <Pane title="Panel" /> })
  usePreviewClaim({
    open: isPreviewOpen,
    onClose: () => setIsPreviewOpen(false),
    render: (presentation) =>
      presentation === 'column' ? (
        <Pane title="Preview" />
      ) : (
        <Drawer open={isPreviewOpen} onOpenChange={setIsPreviewOpen}>
          <DrawerContent>
            <DrawerTitle>Preview drawer</DrawerTitle>
          </DrawerContent>
        </Drawer>
      ),
  })

  const actions = {
    'Toggle panel': togglePanel,
    'Open preview': () => setIsPreviewOpen(true),
    'Browse list': () => setListBrowsing(true),
    'Push layer': () => push({ id: 'kit', render: () => <DraftLayer /> }),
  }
  return (
    <main className="flex min-h-0 flex-1">
      {(listWidth > 0 || listBrowsing) && (
        <div className="shrink-0 border-r border-border" style={{ width: listWidth || 160 }}>
          <Pane title="List" firstVisible />
        </div>
      )}
      <div className="min-w-0 flex-1">
        <Pane title="Columns" firstVisible={listWidth === 0 && !listBrowsing} />
        <div className="flex flex-wrap gap-2 p-4">
          {Object.entries(actions).map(([label, run]) => (
            <Button key={label} variant="outline" onClick={run}>
              {label}
            </Button>
          ))}
        </div>
      </div>
    </main>
  )
}
