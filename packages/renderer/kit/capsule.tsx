import { useState } from 'react'
import { Button } from '#renderer/ui/button'
import { PaneCapsule } from '#renderer/ui/pane-capsule'
import { Plate } from './plate'

const PANELS = ['Short panel', 'Tall panel'] as const

export function CapsulePlate() {
  const [shown, setShown] = useState<string>()
  const panel = (
    <div className={shown === 'Tall panel' ? 'h-32 px-3' : 'h-12 px-3'}>
      <Button variant="outline" onClick={() => setShown(undefined)}>
        Fold away
      </Button>
    </div>
  )
  return (
    <Plate title="Pane capsule" className="col-span-12">
      <PaneCapsule open={shown !== undefined} contentKey={shown} panel={panel} className="max-w-168">
        {PANELS.map((name) => (
          <Button key={name} variant="ghost" size="lg" aria-expanded={shown === name} onClick={() => setShown(name)}>
            {name}
          </Button>
        ))}
      </PaneCapsule>
    </Plate>
  )
}
