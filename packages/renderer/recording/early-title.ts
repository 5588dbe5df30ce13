import { flushSync } from 'react-dom'
import { createListeners } from '#shared/state/listeners'

const ends = createListeners()
let field: HTMLInputElement | undefined

/** Takes the focus, out of sight, from "Start recording" until the recording has a title field. */
export function catchEarlyTitle(): void {
  const caught = document.createElement('input')
  caught.className = 'sr-only'
  caught.tabIndex = -1
  caught.ariaHidden = 'true'
  // The title takes the text as it takes the focus. Somebody who has gone elsewhere must not come back to this field.
  caught.addEventListener('blur', () => setTimeout(() => document.activeElement === caught || drop(caught)))
  document.body.append(caught)
  caught.focus({ preventScroll: true })
  field = caught
}

function drop(caught: HTMLInputElement | undefined): void {
  caught?.remove()
  if (field === caught) field = undefined
}

/** What was typed on the way; null when no start is under way. */
export function takeEarlyTitle(): string | null {
  const text = field?.value ?? null
  drop(field)
  return text
}

/** For the recording that is shown already: a start may have led back to it. */
export const subscribeStartEnds = ends.add

/** The start has led to a recording, or to none. */
export function endStart(): void {
  // A new recording takes the text when it appears.
  setTimeout(() => {
    // At once, so that the focus is not in between when the next key comes.
    flushSync(ends.emit)
    drop(field)
  })
}
