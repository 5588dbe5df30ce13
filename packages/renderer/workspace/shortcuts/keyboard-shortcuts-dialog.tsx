import { useEffect, useState } from 'react'
import { isEditableTarget } from '#renderer/foundation/browser/page-situation'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'

const ShortcutsList = lazyPiece(async () => (await import('./shortcuts-list')).ShortcutsList)

/** Lists the keyboard shortcuts when "?" is pressed outside a text field. */
export function KeyboardShortcutsDialog() {
  // Undefined until it is first opened, which is when its code loads.
  const [open, setOpen] = useState<boolean>()

  useEffect(() => {
    function onKeyDown(event: KeyboardEvent): void {
      if (event.key !== '?' || event.defaultPrevented || isEditableTarget(event.target)) return
      event.preventDefault()
      setOpen(true)
    }
    document.addEventListener('keydown', onKeyDown)
    return () => document.removeEventListener('keydown', onKeyDown)
  }, [])

  return open !== undefined && <ShortcutsList open={open} onOpenChange={setOpen} />
}
