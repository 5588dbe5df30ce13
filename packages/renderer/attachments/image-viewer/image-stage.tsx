import { motion } from 'motion/react'
import { type Ref, useImperativeHandle, useRef } from 'react'
import { ControlIconPlus } from '#renderer/icons/control-icons'
import type { ImageFrame } from '#renderer/markdown/file-urls/load-image'
import * as m from '#renderer/messages/file-preview'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { MinusGlyph } from '../attachment-glyphs'
import { IMAGE_PREVIEW_SPRING } from './image-preview-motion'
import { MAX_SCALE } from './stage-geometry'
import { useStageGestures } from './use-stage-gestures'
import { useStageTransform } from './use-stage-transform'
import { ViewerButton } from './viewer-button'

const ZOOM_STEP = 1.5
const PAN_STEP_PX = 80
/** Under what is transparent, as graphics programs show it: black lines are seen on it as well as white ones. */
const TRANSPARENT_GROUND = 'repeating-conic-gradient(#7c7c7c 0 25%, #888 0 50%) 0 0 / 16px 16px'
const PAN_KEYS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [1, 0],
  ArrowRight: [-1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
}

export interface ImageStageHandle {
  /** Returns whether the key zoomed or panned. The arrows pan only a zoomed image. */
  handleKey(key: string): boolean
}

interface ImageStageProps {
  ref: Ref<ImageStageHandle>
  frame: ImageFrame
  alt: string
  /** A click beside the image. */
  onDismiss(): void
}

export function ImageStage({ ref, frame, alt, onDismiss }: ImageStageProps) {
  const element = useRef<HTMLDivElement>(null)
  const stage = useStageTransform(element, frame)
  const gestures = useStageGestures(element, stage, onDismiss)
  const isReduced = usePrefersReducedMotion()
  const { transform, isFitted } = stage
  const zoomBy = (factor: number) => stage.zoom(factor, { animated: true })

  useImperativeHandle(ref, () => ({
    handleKey(key) {
      const direction = isFitted ? undefined : PAN_KEYS[key]
      if (direction) stage.pan({ x: direction[0] * PAN_STEP_PX, y: direction[1] * PAN_STEP_PX }, true)
      else if (key === '+' || key === '=') zoomBy(ZOOM_STEP)
      else if (key === '-') zoomBy(1 / ZOOM_STEP)
      else if (key === '0') zoomBy(0)
      else return false
      return true
    },
  }))

  return (
    <>
      <div
        ref={element}
        data-slot="image-preview-stage"
        className={`absolute inset-0 touch-none overflow-hidden ${isFitted ? '' : 'cursor-grab active:cursor-grabbing'}`}
        {...gestures}
      >
        {transform && (
          <motion.img
            src={frame.src}
            alt={alt}
            draggable={false}
            initial={false}
            animate={{ ...transform }}
            transition={stage.isAnimated && !isReduced ? IMAGE_PREVIEW_SPRING : { duration: 0 }}
            className="absolute top-1/2 left-1/2 max-w-none"
            style={{
              background: TRANSPARENT_GROUND,
              width: frame.width,
              height: frame.height,
              marginLeft: -frame.width / 2,
              marginTop: -frame.height / 2,
            }}
          />
        )}
      </div>
      <div className="absolute bottom-4 left-1/2 flex -translate-x-1/2 gap-1">
        <ViewerButton aria-label={m.zoomOut()} aria-disabled={isFitted} onClick={() => zoomBy(1 / ZOOM_STEP)}>
          <MinusGlyph />
        </ViewerButton>
        <ViewerButton size="lg" aria-label={m.zoomToFit()} className="w-14 tabular-nums" onClick={() => zoomBy(0)}>
          {Math.round((transform?.scale ?? 1) * 100)}%
        </ViewerButton>
        <ViewerButton
          aria-label={m.zoomIn()}
          aria-disabled={transform?.scale === MAX_SCALE}
          onClick={() => zoomBy(ZOOM_STEP)}
        >
          <ControlIconPlus />
        </ViewerButton>
      </div>
    </>
  )
}
