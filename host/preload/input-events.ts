import type { IpcRenderer } from './ipc-renderer'

/** A key on its way to the page, as Electron describes it. */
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

/** Lets the core take keys before the page sees them, and hear where the user asks for a context menu. */
export function reportInput(ipcRenderer: IpcRenderer): void {
  function offerKey(event: KeyboardEvent): void {
    // The core's own editing commands come as keys without a name.
    if (event.key === '' || !ipcRenderer.sendSync('-key', describeKey(event))) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  // Each question holds the page up, so it asks only when somebody in the core listens.
  ipcRenderer.once('-watch-keys', () => {
    window.addEventListener('keydown', offerKey, true)
    window.addEventListener('keyup', offerKey, true)
  })

  window.addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return
    // The browser has a menu of its own, which no application shows.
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
