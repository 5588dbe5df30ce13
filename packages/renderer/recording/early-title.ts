import { flushSync } from 'react-dom'
import { createListeners } from '#shared/state/listeners'

const ends = createListeners()
/** Keeps its text after a start that has failed, for the next one. */
let field: HTMLInputElement | undefined
let typedBefore = ''

/** Takes the focus, out of sight, from "Start recording" until the recording has a title field. */
export function catchEarlyTitle(): void {
  typedBefore = takeEarlyTitle() ?? ''
  const caught = document.createElement('input')
  caught.className = 'sr-only'
  caught.tabIndex = -1
  caught.ariaHidden = 'true'
  // The title takes the text as it takes the focus. Somebody who has gone elsewhere must not come back to this field.
  caught.addEventListener('blur', () => setTimeout(() => document.activeElement === caught || caught.remove()))
  document.body.append(caught)
  caught.focus({ preventScroll: true })
  field = caught
}

/** What was typed on the way; null when no start is under way. */
export function takeEarlyTitle(): string | null {
  const text = field?.isConnected || field?.value ? field.value || typedBefore : null
  field?.remove()
  field = undefined
  typedBefore = ''
  return text
}

/** For the recording that is shown already: a start may have led back to it. */
export const subscribeStartEnds = ends.add

/** The start has led to a recording, or to none. */
export function endStart(): void {
  // A new recording takes the text when it appears. An older one does so at once, before the next key comes.
  setTimeout(() => flushSync(ends.emit))
}
