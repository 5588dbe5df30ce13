const ELLIPSIS = '…'
const encoder = new TextEncoder()
const byteLength = (text: string) => encoder.encode(text).length

export interface NotificationText {
  readonly title: string
  readonly description: string
}

/** Cuts a text to a number of UTF-8 bytes, the ellipsis included. Empty when not even one character fits. */
export function truncateUtf8WithEllipsis(text: string, byteBudget: number): string {
  if (byteLength(text) <= byteBudget) return text
  let room = byteBudget - byteLength(ELLIPSIS)
  let taken = ''
  // Whole code points, so that no emoji is cut in two.
  for (const character of text) {
    room -= byteLength(character)
    if (room < 0) break
    taken += character
  }
  return taken === '' ? '' : taken + ELLIPSIS
}

/** Fits both texts into the budget. The title goes first. */
export function fitNotificationText({ title, description }: NotificationText, byteBudget: number): NotificationText {
  if (byteLength(title) + byteLength(description) <= byteBudget) return { title, description }
  const fittedTitle = truncateUtf8WithEllipsis(title, byteBudget)
  return {
    title: fittedTitle,
    description: truncateUtf8WithEllipsis(description, byteBudget - byteLength(fittedTitle)),
  }
}
