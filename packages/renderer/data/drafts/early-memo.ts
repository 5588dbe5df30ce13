import { openEarlyField } from '#renderer/foundation/browser/open-early-field'

let field: HTMLTextAreaElement | undefined

/** From "New Note" on, keeps what is typed until the note has an editor. */
export function catchEarlyMemo(): void {
  const opened = openEarlyField('textarea')
  // A menu item still takes the focus after its click. Once the note has taken the text, this does nothing.
  setTimeout(() => opened.focus({ preventScroll: true }))
  field = opened
}

/** Empty for every memo but the first of a note that has just been asked for. */
export function takeEarlyMemo(): string {
  const text = field?.isConnected ? field.value : ''
  field?.remove()
  field = undefined
  return text
}
