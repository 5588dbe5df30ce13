import { type KeyboardEvent, type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { resizeColumn } from '#renderer/messages/workspace'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { clampWidth } from './column-sizes'

const DRAG_THRESHOLD_PX = 3
const KEY_STEP_PX = 16
const KEY_DIRECTIONS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 }

interface ResizableEdgeProps {
  /** The edge of the (positioned) column that the handle lies on. */
  side: 'left' | 'right'
  /** The pointer direction that widens the column. */
  growthDirection: 'left' | 'right'
  getStartWidth(): number
  min: number
  max: number
  /** Asked for by a double click or Enter: through `onReset`, or else as the end of a resize. */
  resetWidth: number
  onReset?(): void
  onResizeStart?(): void
  onResize?(width: number): void
  /** Also called, without a start, for each arrow key. */
  onResizeEnd(width: number): void
  onResizeCancel?(): void
  label?: string
  tabIndex?: number
  className?: string
}

/** The handle between two columns. Escape abandons a drag. */
export function ResizableEdge(props: ResizableEdgeProps) {
  const { side, getStartWidth, min, max, label = resizeColumn(), tabIndex = 0, className } = props
  const press = useRef<{ x: number; width: number; hasMoved: boolean } | null>(null)
  const [isDragging, setIsDragging] = useState(false)
  const widen = (width: number, distance: number) =>
    Math.round(clampWidth(width + (props.growthDirection === 'right' ? distance : -distance), min, max))

  function onPointerDown(event: PointerEvent<HTMLElement>): void {
    if (event.button !== 0) return
    // No text is selected on the way, and the focus stays where the user was typing.
    event.preventDefault()
    event.currentTarget.setPointerCapture(event.pointerId)
    press.current = { x: event.clientX, width: getStartWidth(), hasMoved: false }
  }

  function onPointerMove({ clientX }: PointerEvent): void {
    const start = press.current
    if (start === null) return
    if (!start.hasMoved) {
      if (Math.abs(clientX - start.x) < DRAG_THRESHOLD_PX) return
      start.hasMoved = true
      setIsDragging(true)
      props.onResizeStart?.()
    }
    props.onResize?.(widen(start.width, clientX - start.x))
  }

  function release(clientX: number | null): void {
    const start = press.current
    press.current = null
    setIsDragging(false)
    if (!start?.hasMoved) return
    if (clientX === null) props.onResizeCancel?.()
    else props.onResizeEnd(widen(start.width, clientX - start.x))
  }

  const reset = () => (props.onReset ? props.onReset() : props.onResizeEnd(props.resetWidth))

  function onKeyDown(event: KeyboardEvent): void {
    const direction = KEY_DIRECTIONS[event.key]
    if (event.altKey || event.metaKey || (direction === undefined && event.key !== 'Enter')) return
    event.preventDefault()
    if (direction === undefined) reset()
    else props.onResizeEnd(widen(getStartWidth(), direction * KEY_STEP_PX))
  }

  const cancel = useEffectEvent(() => release(null))
  useEffect(() => {
    if (!isDragging) return
    function onEscape(event: globalThis.KeyboardEvent): void {
      if (event.key !== 'Escape') return
      event.preventDefault()
      event.stopPropagation()
      cancel()
    }
    window.addEventListener('keydown', onEscape, true)
    return () => {
      window.removeEventListener('keydown', onEscape, true)
      // The column can go away under the pointer.
      cancel()
    }
  }, [isDragging])

  return (
    // biome-ignore lint/a11y/useSemanticElements: a splitter takes focus and has an indicator inside, unlike <hr>
    <div
      role="separator"
      aria-orientation="vertical"
      aria-label={label}
      aria-valuenow={getStartWidth()}
      aria-valuemin={min}
      aria-valuemax={max}
      tabIndex={tabIndex}
      data-dragging={isDragging ? '' : undefined}
      className={joinClassNames(
        'app-no-drag absolute inset-y-0 z-20 w-[11px] cursor-col-resize touch-none outline-none select-none',
        'after:absolute after:inset-y-0 after:left-1 after:w-0.5 after:transition-colors after:duration-panel',
        'hover:after:bg-foreground/15 focus-visible:after:bg-ring data-dragging:after:bg-foreground/30',
        side === 'left' ? '-left-[5px]' : '-right-[6px]',
        className,
      )}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={(event) => release(event.clientX)}
      onLostPointerCapture={() => release(null)}
      onDoubleClick={reset}
      onKeyDown={onKeyDown}
    />
  )
}
