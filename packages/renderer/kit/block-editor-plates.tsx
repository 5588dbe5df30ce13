/*
 * Puts off loading the block editors until the button is pressed, and keeps showing the offer
 * while they load.
 */
import { lazy, Suspense, useState } from 'react'
import { Button } from '#renderer/ui/button'
import { Plate } from './plate'

/**
 * The import runs when this is first rendered. `lazy` expects a default export, so the named one
 * is wrapped.
 */
const BlockEditors = lazy(async () => ({ default: (await import('./block-editors')).BlockEditors }))

export function BlockEditorPlates() {
  const [shown, setShown] = useState(false)
  const offer = (
    <Plate title="Block editor" className="col-span-12">
      <Button variant="outline" size="sm" onClick={() => setShown(true)}>
        Load the block editor
      </Button>
    </Plate>
  )
  return shown ? (
    <Suspense fallback={offer}>
      <BlockEditors />
    </Suspense>
  ) : (
    offer
  )
}
