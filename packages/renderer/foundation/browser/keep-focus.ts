/** For a button's `onMouseDown`: who is writing writes on after the click. The Tab key still reaches the button. */
export function keepFocus(event: Pick<Event, 'preventDefault'>): void {
  event.preventDefault()
}
