import { useState } from 'react'
import { Button } from '#renderer/ui/button'
import { PaneCapsule } from '#renderer/ui/pane-capsule'
import { PaneCapsulePanelGrip } from '#renderer/ui/pane-capsule-grip'
import { Plate } from './plate'

const PANELS = ['Short panel', 'Tall panel'] as const

export function CapsulePlate() {
  const [shown, setShown] = useState<string>()
  const [height, setHeight] = useState<number | null>(null)
  const panel = (
    <>
      <PaneCapsulePanelGrip
        height={height}
        onResize={setHeight}
        bodySelector=".pane-capsule-body"
        surfaceSelector="[data-capsule-pane]"
        topInset={8}
      />
      <div className="pane-capsule-body">
        <div className={shown === 'Tall panel' ? 'h-40 p-3' : 'h-24 p-3'}>
          <Button variant="outline" onClick={() => setShown(undefined)}>
            Fold away
          </Button>
        </div>
      </div>
    </>
  )
  return (
    <Plate title="Pane capsule" className="col-span-12">
      <div data-capsule-pane className="flex h-80 w-full max-w-168 flex-col justify-end">
        <PaneCapsule open={shown !== undefined} contentKey={shown} panel={panel} panelHeight={height}>
          {PANELS.map((name) => (
            <Button key={name} variant="ghost" size="lg" aria-expanded={shown === name} onClick={() => setShown(name)}>
              {name}
            </Button>
          ))}
        </PaneCapsule>
      </div>
    </Plate>
  )
}
