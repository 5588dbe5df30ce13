/** Takes the focus, out of sight, from a click until the field that it leads to is there: no letter is lost on the way. */
export function openEarlyField<Tag extends 'input' | 'textarea'>(tag: Tag): HTMLElementTagNameMap[Tag] {
  const field = document.createElement(tag)
  field.className = 'sr-only'
  field.tabIndex = -1
  field.ariaHidden = 'true'
  // The next field takes the text as it takes the focus. Somebody who has gone elsewhere must not come back to this one.
  field.addEventListener('blur', () => setTimeout(() => document.activeElement === field || field.remove()))
  document.body.append(field)
  field.focus({ preventScroll: true })
  return field
}
