import { type RefObject, useLayoutEffect, useState } from 'react'
import {
  clampTransform,
  fitTransform,
  isFitted,
  type Point,
  refitTransform,
  type Size,
  type StageSizes,
  type StageTransform,
  zoomAbout,
} from './stage-geometry'

interface Placement {
  readonly sizes: StageSizes
  readonly transform: StageTransform
  /** False while the image follows a finger or the wheel. */
  readonly isAnimated: boolean
}

export type Stage = ReturnType<typeof useStageTransform>

/** Where the image is on the stage. There is no transform until the stage has been measured. */
export function useStageTransform(element: RefObject<HTMLElement | null>, { width, height }: Size) {
  const [placement, setPlacement] = useState<Placement | null>(null)

  useLayoutEffect(() => {
    const stage = element.current
    if (stage === null) return
    const observer = new ResizeObserver(() => {
      const sizes = { content: { width, height }, viewport: { width: stage.clientWidth, height: stage.clientHeight } }
      if (sizes.viewport.width === 0 || sizes.viewport.height === 0) return
      setPlacement((last) => ({
        sizes,
        transform: last === null ? fitTransform(sizes) : refitTransform(last.transform, last.sizes, sizes),
        isAnimated: false,
      }))
    })
    observer.observe(stage)
    return () => observer.disconnect()
  }, [element, width, height])

  function update(change: (transform: StageTransform, sizes: StageSizes) => StageTransform, isAnimated: boolean): void {
    setPlacement((last) => last && { sizes: last.sizes, transform: change(last.transform, last.sizes), isAnimated })
  }

  return {
    transform: placement?.transform,
    isAnimated: placement?.isAnimated ?? false,
    isFitted: placement === null || isFitted(placement.transform, placement.sizes),
    /** The factor 0 fits the image. */
    zoom(
      factor: number,
      { from = { x: 0, y: 0 }, to, animated = false }: { from?: Point; to?: Point; animated?: boolean },
    ) {
      update((transform, sizes) => zoomAbout(transform, transform.scale * factor, sizes, from, to), animated)
    },
    pan(by: Point, animated = false) {
      update(({ scale, x, y }, sizes) => clampTransform({ scale, x: x + by.x, y: y + by.y }, sizes), animated)
    },
  }
}
