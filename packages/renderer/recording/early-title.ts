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

/** What was typed on the way. Also ends a start that has led to no new title. */
export function takeEarlyTitle(): string {
  const text = field?.value ?? ''
  drop(field)
  return text
}
