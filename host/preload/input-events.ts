import type { IpcRenderer } from './ipc-renderer'

/** Describes a key event in Electron's format. */
function describeKey(event: KeyboardEvent): object {
  return {
    type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
    key: event.key,
    code: event.code,
    isAutoRepeat: event.repeat,
    isComposing: event.isComposing,
    shift: event.shiftKey,
    control: event.ctrlKey,
    alt: event.altKey,
    meta: event.metaKey,
    location: event.location,
  }
}

/** Lets the core intercept keys before the page sees them, and reports context menu requests. */
export function reportInput(ipcRenderer: IpcRenderer): void {
  function offerKey(event: KeyboardEvent): void {
    // The core's own editing commands arrive as keys without a name.
    if (event.key === '' || !ipcRenderer.sendSync('-key', describeKey(event))) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  // Each request blocks the page, so keys are sent only when the core has a listener.
  ipcRenderer.on('-watch-keys', () => {
    window.addEventListener('keydown', offerKey, true)
    window.addEventListener('keyup', offerKey, true)
  })
  ipcRenderer.on('-unwatch-keys', () => {
    window.removeEventListener('keydown', offerKey, true)
    window.removeEventListener('keyup', offerKey, true)
  })

  window.addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return
    // Suppresses the browser's own context menu.
    event.preventDefault()
    const target = event.target as HTMLElement
    const link = target.closest('a')
    ipcRenderer.send('-context-menu', {
      x: event.clientX,
      y: event.clientY,
      selectionText: String(window.getSelection()),
      isEditable: target.isContentEditable || target.matches('input, textarea'),
      linkURL: link?.href ?? '',
      srcURL: target instanceof HTMLImageElement ? target.src : '',
      pageURL: location.href,
    })
  })
}
