import { type KeyboardEvent, type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { uiResizePanel } from '#renderer/messages/ui'
import { joinClassNames } from './join-class-names'
import { measurePaneCapsulePanel, type PanelMeasurement, type PanelMeasureOptions } from './measure-pane-capsule'

const MIN_HEIGHT = 96
const KEY_STEPS: Readonly<Record<string, number>> = { ArrowUp: 24, ArrowDown: -24, Home: -Infinity, End: Infinity }

interface PaneCapsulePanelGripProps extends PanelMeasureOptions {
  /** Null until the user has chosen one. Give the same value to the capsule as its `panelHeight`. */
  height: number | null
  onResize(height: number): void
  onInitialMeasure?(measurement: PanelMeasurement): void
  className?: string
}

/** The handle at the top of a capsule's panel, for the pointer and the arrow keys. */
export function PaneCapsulePanelGrip(props: PaneCapsulePanelGripProps) {
  const { height, onResize, onInitialMeasure, className, ...options } = props
  const root = useRef<HTMLDivElement>(null)
  const drag = useRef<{ y: number; start: PanelMeasurement }>(null)
  const [measured, setMeasured] = useState<PanelMeasurement>()

  function measure(grip: Element): PanelMeasurement {
    const measurement = measurePaneCapsulePanel(grip, options)
    setMeasured(measurement)
    return measurement
  }

  function resize(start: PanelMeasurement, distance: number): void {
    if (start.ready) onResize(Math.round(Math.min(start.max, Math.max(MIN_HEIGHT, start.height + distance))))
  }

  // A window that shrinks must not push the grip out of reach.
  const keepInReach = useEffectEvent((isInitial: boolean) => {
    if (root.current === null) return
    const measurement = measure(root.current)
    if (isInitial) onInitialMeasure?.(measurement)
    if (measurement.height > measurement.max) resize(measurement, 0)
  })
  useEffect(() => {
    const refit = () => keepInReach(false)
    keepInReach(true)
    window.addEventListener('resize', refit)
    return () => window.removeEventListener('resize', refit)
  }, [])

  function onPointerDown(event: PointerEvent): void {
    if (event.button !== 0) return
    // No text is selected on the way, and the focus stays where the user was typing.
    event.preventDefault()
    event.currentTarget.setPointerCapture(event.pointerId)
    drag.current = { y: event.clientY, start: measure(event.currentTarget) }
  }

  function onKeyDown(event: KeyboardEvent): void {
    const step = KEY_STEPS[event.key]
    if (step === undefined) return
    event.preventDefault()
    resize(measure(event.currentTarget), step)
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a splitter takes focus and has an indicator inside, unlike <hr>
    <div
      ref={root}
      role="separator"
      aria-label={uiResizePanel()}
      aria-valuenow={height ?? Math.round(measured?.height ?? MIN_HEIGHT)}
      aria-valuemin={MIN_HEIGHT}
      aria-valuemax={measured?.max}
      tabIndex={0}
      className={joinClassNames(
        'absolute top-0 left-1/2 z-10 -ml-8 h-4 w-16 cursor-row-resize touch-none outline-none select-none',
        'after:absolute after:inset-x-4 after:top-1.5 after:h-1 after:rounded-full after:bg-input/45',
        'hover:after:bg-input focus-visible:after:bg-ring',
        className,
      )}
      onPointerDown={onPointerDown}
      onPointerMove={({ clientY }) => drag.current && resize(drag.current.start, drag.current.y - clientY)}
      onLostPointerCapture={() => {
        drag.current = null
      }}
      onKeyDown={onKeyDown}
    />
  )
}
