/**
 * Keeps what is typed from the page, since its field is still to come. Escape gives up waiting for that. The result ends
 * this and returns the text.
 */
export function holdTyping(onEscape: () => void): () => string {
  let text = ''
  function onKeyDown(event: KeyboardEvent): void {
    if (event.ctrlKey || event.metaKey || event.altKey) return
    if (event.key.length === 1) text += event.key
    event.preventDefault()
    event.stopPropagation()
    if (event.key === 'Escape') onEscape()
  }
  window.addEventListener('keydown', onKeyDown, true)
  return () => {
    window.removeEventListener('keydown', onKeyDown, true)
    return text
  }
}
