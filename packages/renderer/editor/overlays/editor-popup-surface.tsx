import type { Placement, ReferenceType } from '@floating-ui/react-dom'
import { type ComponentProps, type ReactNode, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { prefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { POPUP_SURFACE } from '#renderer/ui/popup-look'
import { useAnchoredPopupPlacement } from './use-anchored-popup-placement'

const FADE_OUT_MS = 90

interface EditorPopupSurfaceProps extends Omit<ComponentProps<'div'>, 'ref'> {
  /** Null closes the popup. */
  anchor: ReferenceType | null
  placement?: Placement
  testId: string
}

/** A floating part of the editor. It fades out where it last stood, with what it last showed. */
export function EditorPopupSurface({
  anchor,
  placement,
  testId,
  className,
  children,
  ...props
}: EditorPopupSurfaceProps) {
  const open = anchor !== null
  const { floatingRef, floatingStyles } = useAnchoredPopupPlacement(anchor, placement)
  const [mounted, setMounted] = useState(open)
  // A popup that reopens while it fades starts afresh, so that its field takes the focus again.
  const [opening, setOpening] = useState({ open, count: 0 })
  if (opening.open !== open) setOpening({ open, count: opening.count + Number(open) })
  const shown = useRef<{ children: ReactNode; style: typeof floatingStyles }>(null)
  if (open) shown.current = { children, style: floatingStyles }
  if (open && !mounted) setMounted(true)

  useEffect(() => {
    if (open) return
    const timer = setTimeout(() => setMounted(false), prefersReducedMotion() ? 0 : FADE_OUT_MS)
    return () => clearTimeout(timer)
  }, [open])

  if (!mounted) return null
  return createPortal(
    <div
      key={opening.count}
      ref={floatingRef}
      data-editor-overlay=""
      data-testid={testId}
      data-open={open ? '' : undefined}
      inert={!open}
      style={shown.current?.style}
      className={joinClassNames(
        POPUP_SURFACE,
        'app-no-drag z-overlay text-row transition-opacity motion-reduce:transition-none starting:opacity-0',
        open ? 'duration-120' : 'opacity-0 duration-90',
        className,
      )}
      {...props}
    >
      {shown.current?.children}
    </div>,
    document.body,
  )
}
