import { createContext, type ReactNode, useContext, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { isCommandChord } from '#renderer/foundation/browser/keyboard-chords'
import { openEarlyField } from '#renderer/foundation/browser/open-early-field'
import { runWhenIdle } from '#renderer/foundation/browser/run-when-idle'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'

const CommandPalette = lazyPiece(async () => (await import('./command-palette')).CommandPalette)

const PaletteContext = createContext<{ openPalette(): void } | null>(null)

export function CommandPaletteProvider({ children }: { children: ReactNode }) {
  // Undefined until the page is idle, so that the palette's code delays neither the first frame nor its first opening.
  const [open, setOpen] = useState<boolean>()
  const isDesktop = useIsDesktop()
  const opener = useRef<Element | null>(null)
  const earlyField = useRef<HTMLInputElement>(null)
  const value = useMemo(() => {
    function prepare(): void {
      if (opener.current !== null) return
      opener.current = document.activeElement
      earlyField.current = openEarlyField('input')
      // The palette's code may never arrive.
      earlyField.current.addEventListener('keydown', ({ key }) => key === 'Escape' && setOpen(false))
    }
    return {
      openPalette() {
        prepare()
        setOpen(true)
      },
      toggle() {
        prepare()
        setOpen((current) => !current)
      },
    }
  }, [])

  // Before the palette has faded, so that the next key reaches the page and a chosen page can take the focus itself.
  useLayoutEffect(() => {
    if (open || opener.current === null) return
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    if (opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true })
    opener.current = null
  }, [open])

  useEffect(() => {
    runWhenIdle(() => setOpen((current) => current ?? false))
    function onKeyDown(event: KeyboardEvent): void {
      // A browser has its own search for these keys. Without one, the words would be typed into the text.
      const isFind = isDesktop && isCommandChord(event, 'f')
      if (!(isFind || isCommandChord(event, 'k')) || event.defaultPrevented) return
      event.preventDefault()
      if (isFind) value.openPalette()
      else if (!event.repeat) value.toggle()
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [value, isDesktop])

  return (
    <PaletteContext value={value}>
      {children}
      {open !== undefined && <CommandPalette open={open} onOpenChange={setOpen} earlyField={earlyField} />}
    </PaletteContext>
  )
}

export function useCommandPalette(): { openPalette(): void } {
  const palette = useContext(PaletteContext)
  if (palette === null) throw new Error('useCommandPalette must be used within CommandPaletteProvider')
  return palette
}
