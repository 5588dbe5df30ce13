export function isBrowserEnvironment(): boolean {
  return typeof window !== 'undefined'
}

export function isDocumentVisible(): boolean {
  return typeof document === 'undefined' || document.visibilityState === 'visible'
}

/** Whether key presses at this target are text input. */
export function isEditableTarget(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false
  return ['INPUT', 'TEXTAREA', 'SELECT'].includes(target.tagName) || target.isContentEditable
}

/** The image viewer marks its root with this slot, and with `data-closed` while it goes. */
export function isImageLightboxOpen(): boolean {
  return (
    typeof document !== 'undefined' && document.querySelector('[data-slot="image-preview"]:not([data-closed])') !== null
  )
}
