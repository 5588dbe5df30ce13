/** A key combination that the page did not handle. */
export interface ShortcutPress {
  key: string
  /** Ctrl or the Super key. */
  primary: boolean
  alt: boolean
  shift: boolean
}

function isBrowserShortcut({ key, ctrlKey, metaKey, altKey, shiftKey, target }: KeyboardEvent): boolean {
  if (/^F\d+$/.test(key)) return !altKey && !(shiftKey && key === 'F10')
  if (altKey && !ctrlKey && !metaKey) return ['ArrowLeft', 'ArrowRight', 'Home'].includes(key)
  if (!ctrlKey && !metaKey) return shiftKey && key === 'Escape'
  return isEditingShortcut({ key, shiftKey, target }) ? false : /^(\S|Tab|PageUp|PageDown)$/.test(key)
}

/** These need their default action. On other alphabets the browser goes by the key's position, so they pass too. */
function isEditingShortcut({ key, shiftKey, target }: Pick<KeyboardEvent, 'key' | 'shiftKey' | 'target'>): boolean {
  if (/^[^\x20-\x7e]$/.test(key)) return true
  if (shiftKey) return /^[vz]$/i.test(key)
  const isRichText = target instanceof HTMLElement && target.isContentEditable
  return /^[acvxyz]$/i.test(key) || (isRichText && /^[biu]$/i.test(key))
}

/**
 * Turns off the browser's own shortcuts (print, save, find, zoom ...). As on a Mac, the page sees each key first, and
 * what it leaves unhandled goes to the application menu.
 */
export function replaceBrowserShortcuts(onUnhandled: (press: ShortcutPress) => void): void {
  window.addEventListener(
    'keydown',
    (event) => {
      if (!event.isTrusted || !isBrowserShortcut(event)) return
      // Prevented up front, since the page may stop the event's propagation. The page must not notice.
      event.preventDefault()
      let isHandled = false
      Object.defineProperty(event, 'defaultPrevented', { get: () => isHandled })
      event.preventDefault = () => {
        isHandled = true
      }
      const { key, ctrlKey, metaKey, altKey: alt, shiftKey: shift } = event
      setTimeout(() => {
        if (!isHandled) onUnhandled({ key, primary: ctrlKey || metaKey, alt, shift })
      })
    },
    true,
  )
  preventWheelZoom()
}

/** A listener that can cancel wheel events slows all scrolling, so it exists only while Ctrl is down. */
function preventWheelZoom(): void {
  const prevent = (event: WheelEvent) => event.ctrlKey && event.preventDefault()
  function follow({ ctrlKey }: KeyboardEvent | PointerEvent): void {
    if (ctrlKey) window.addEventListener('wheel', prevent, { passive: false })
    else window.removeEventListener('wheel', prevent)
  }
  for (const name of ['keydown', 'keyup', 'pointermove'] as const) window.addEventListener(name, follow, true)
}
