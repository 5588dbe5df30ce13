/**
 * Lets Undo take back words in a text area, not letters. React also writes what is typed into its initial text, and the
 * browser ends a step of Undo there each time.
 */
export function keepUndoSteps(): void {
  const area = HTMLTextAreaElement.prototype
  const initialText = Object.getOwnPropertyDescriptor(area, 'defaultValue')
  Object.defineProperty(area, 'defaultValue', {
    ...initialText,
    set(text: string) {
      if (document.activeElement !== this) initialText?.set?.call(this, text)
    },
  })
}
