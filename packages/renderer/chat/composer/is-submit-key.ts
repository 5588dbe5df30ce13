import type { KeyboardEvent } from 'react'

/** Safari ends a composition before the key press that confirms it, and marks that press with this code. */
const COMPOSITION_KEY_CODE = 229

/** Enter, unless it breaks a line or belongs to an input method. */
export function isSubmitKey({ key, shiftKey, nativeEvent }: KeyboardEvent): boolean {
  return key === 'Enter' && !shiftKey && !nativeEvent.isComposing && nativeEvent.keyCode !== COMPOSITION_KEY_CODE
}
