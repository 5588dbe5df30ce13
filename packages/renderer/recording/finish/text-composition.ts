import { createExternalStore } from '#renderer/foundation/browser/external-store'

/**
 * Whether an input method is composing text, which would be lost with the page. It is followed from the moment the
 * recording page loads, since a composition may begin before the recording is sealed.
 */
export const isComposingText = createExternalStore(false)

document.addEventListener('compositionstart', () => isComposingText.set(true), true)
document.addEventListener('compositionend', () => isComposingText.set(false), true)
// A field that is removed in mid-composition does not end it.
document.addEventListener('focusin', () => isComposingText.set(false), true)
