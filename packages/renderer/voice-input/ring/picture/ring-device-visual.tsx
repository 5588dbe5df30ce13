import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { ringTurnPicture } from '#renderer/messages/ring'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { RING_CROP } from './frame-renderer'
import { createRingVisualController, type RingVisualController, type RingVisualMode } from './visual-controller'

const DEFAULT_SIZE = 148

export type RingVisualTone = 'search' | 'dim'

interface RingDeviceVisualProps extends ComponentProps<'div'> {
  readonly tone?: RingVisualTone
  /** Edge of the square, in CSS pixels. */
  readonly size?: number
}

function useRingVisual(canAnimate: boolean, mode: RingVisualMode, size: number) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const controller = useRef<RingVisualController | null>(null)
  const [isReady, setReady] = useState(false)
  const [isPlaying, setPlaying] = useState(false)

  useEffect(() => {
    if (!canAnimate || canvas.current === null) return
    controller.current = createRingVisualController({
      canvas: canvas.current,
      size: DEFAULT_SIZE,
      mode: 'interactive',
      onReadyChange: setReady,
      onPlayingChange: setPlaying,
    })
    return () => {
      controller.current?.dispose()
      controller.current = null
      setReady(false)
      setPlaying(false)
    }
  }, [canAnimate])

  useEffect(() => {
    if (canAnimate) controller.current?.setMode(mode)
  }, [canAnimate, mode])

  useEffect(() => {
    if (canAnimate) controller.current?.setSize(size)
  }, [canAnimate, size])

  return { canvas, isAnimated: canAnimate && isReady, isPlaying, turn: () => controller.current?.triggerTraversal() }
}

/** The picture of the ring. It turns when it is clicked, and by itself while a search is on. */
export function RingDeviceVisual({ tone, size = DEFAULT_SIZE, className, ...props }: RingDeviceVisualProps) {
  const reducedMotion = usePrefersReducedMotion()
  const canAnimate = tone !== 'dim' && !reducedMotion
  const mode = tone === 'search' ? 'search-loop' : 'interactive'
  const { canvas, isAnimated, isPlaying, turn } = useRingVisual(canAnimate, mode, size)

  return (
    <div
      data-slot="ring-picture"
      data-ring-visual-mode={isAnimated ? 'animated' : 'static'}
      className={joinClassNames('flex items-center justify-center', className)}
      style={{ minHeight: size }}
      {...props}
    >
      <div
        className={joinClassNames(
          'relative flex items-center justify-center transition-[scale] duration-150 ease-[cubic-bezier(0.23,1,0.32,1)]',
          isAnimated && !isPlaying && 'motion-safe:has-[button:active]:scale-96',
        )}
        style={{ width: size, height: size }}
      >
        <img
          src="/ring/ring-device.png"
          alt=""
          draggable={false}
          style={{ height: Math.round(size * RING_CROP.fallbackHeightRatio) }}
          className={joinClassNames(
            'pointer-events-none object-contain select-none',
            tone === 'search' && !isAnimated && !reducedMotion && 'animate-pulse',
            tone === 'dim' && 'opacity-45 grayscale',
            isAnimated && 'invisible',
          )}
        />
        {canAnimate && (
          <canvas
            ref={canvas}
            className={joinClassNames('pointer-events-none absolute inset-0 size-full', !isAnimated && 'opacity-0')}
          />
        )}
        {isAnimated && (
          <button
            type="button"
            data-slot="ring-picture-trigger"
            aria-label={ringTurnPicture()}
            className={joinClassNames(
              'absolute inset-0 rounded-xl outline-ring focus-visible:outline-2',
              isPlaying ? 'cursor-default' : 'cursor-pointer',
            )}
            onClick={turn}
          />
        )}
      </div>
    </div>
  )
}
