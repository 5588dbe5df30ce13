import {
  autoUpdate,
  flip,
  offset,
  type Placement,
  type ReferenceType,
  shift,
  size,
  useFloating,
} from '@floating-ui/react-dom'
import { type Editor, posToDOMRect } from '@tiptap/core'
import { useLayoutEffect } from 'react'

const GAP_PX = 8
const MAX_LIST_HEIGHT_PX = 288

const MIDDLEWARE = [
  offset(GAP_PX),
  flip({ padding: GAP_PX, crossAxis: false }),
  shift({ padding: GAP_PX }),
  size({
    padding: GAP_PX,
    apply({ availableHeight, elements }) {
      elements.floating.style.setProperty('--popup-max-height', `${Math.min(MAX_LIST_HEIGHT_PX, availableHeight)}px`)
    },
  }),
]

/** Keeps a popup beside its anchor and inside the viewport. A list in it may be `--popup-max-height` high. */
export function useAnchoredPopupPlacement(anchor: ReferenceType | null, placement: Placement = 'bottom-start') {
  const { refs, floatingStyles } = useFloating({
    strategy: 'fixed',
    placement,
    middleware: MIDDLEWARE,
    whileElementsMounted: autoUpdate,
  })
  // The last anchor stays while the popup fades out.
  useLayoutEffect(() => {
    if (anchor !== null) refs.setReference(anchor)
  }, [anchor, refs])
  return { floatingRef: refs.setFloating, floatingStyles }
}

/** An anchor over a range of the document. It is measured on demand, so it follows scrolling. */
export function createRangeAnchor(editor: Editor, { from, to }: { from: number; to: number }): ReferenceType {
  return {
    contextElement: editor.view.dom,
    getBoundingClientRect: () => (editor.isDestroyed ? new DOMRect() : posToDOMRect(editor.view, from, to)),
  }
}
