import { createContext, lazy, type ReactNode, Suspense, useContext, useEffect, useMemo, useState } from 'react'
import { isCommandChord } from '#renderer/foundation/browser/keyboard-chords'
import { runWhenIdle } from '#renderer/foundation/browser/run-when-idle'

const CommandPalette = lazy(async () => ({ default: (await import('./command-palette')).CommandPalette }))

const PaletteContext = createContext<{ openPalette(): void } | null>(null)

export function CommandPaletteProvider({ children }: { children: ReactNode }) {
  // Undefined until the page is idle, so that the palette's code delays neither the first frame nor its first opening.
  const [open, setOpen] = useState<boolean>()
  const value = useMemo(() => ({ openPalette: () => setOpen(true) }), [])

  useEffect(() => {
    runWhenIdle(() => setOpen((current) => current ?? false))
    function onKeyDown(event: KeyboardEvent): void {
      if (!isCommandChord(event, 'k') || event.defaultPrevented) return
      event.preventDefault()
      if (!event.repeat) setOpen((current) => !current)
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [])

  return (
    <PaletteContext value={value}>
      {children}
      <Suspense>{open !== undefined && <CommandPalette open={open} onOpenChange={setOpen} />}</Suspense>
    </PaletteContext>
  )
}

export function useCommandPalette(): { openPalette(): void } {
  const palette = useContext(PaletteContext)
  if (palette === null) throw new Error('useCommandPalette must be used within CommandPaletteProvider')
  return palette
}
