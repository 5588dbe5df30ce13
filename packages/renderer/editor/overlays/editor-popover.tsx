import type { Placement, ReferenceType } from '@floating-ui/react-dom'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { isInsideEditorOverlay } from '../editor-overlay'
import { EditorPopupSurface } from './editor-popup-surface'

interface EditorPopoverProps {
  /** Null closes the popover. */
  anchor: ReferenceType | null
  placement?: Placement
  testId: string
  label: string
  onEscape(): void
  /** The user pressed or moved the focus somewhere else. */
  onDismiss(): void
  children: ReactNode
}

/** A small form beside the text. While it is open, Escape closes it and nothing else. */
export function EditorPopover({ anchor, label, onEscape, onDismiss, ...props }: EditorPopoverProps) {
  const open = anchor !== null
  const dismissOutside = useEffectEvent(({ target }: Event) => isInsideEditorOverlay(target) || onDismiss())
  const takeEscape = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape') return
    event.preventDefault()
    event.stopPropagation()
    onEscape()
  })

  useEffect(() => {
    if (!open) return
    const listening = new AbortController()
    const options = { capture: true, signal: listening.signal }
    window.addEventListener('keydown', (event) => takeEscape(event), options)
    for (const type of ['pointerdown', 'focusin'])
      window.addEventListener(type, (event) => dismissOutside(event), options)
    return () => listening.abort()
  }, [open])

  return (
    <EditorPopupSurface anchor={anchor} role="dialog" aria-label={label} tabIndex={-1} className="p-1" {...props} />
  )
}
