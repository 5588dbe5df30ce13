import { sliceUtf8Prefix, utf8ByteLength } from '#shared/diagnostic-feedback/utf8-text'

const ELLIPSIS = '…'

export interface NotificationText {
  readonly title: string
  readonly description: string
}

/** Cuts a text to a number of UTF-8 bytes, the ellipsis included. Empty when not even one character fits. */
export function truncateUtf8WithEllipsis(text: string, byteBudget: number): string {
  if (utf8ByteLength(text) <= byteBudget) return text
  const taken = sliceUtf8Prefix(text, byteBudget - utf8ByteLength(ELLIPSIS))
  return taken === '' ? '' : taken + ELLIPSIS
}

/** Fits both texts into the budget. The title goes first. */
export function fitNotificationText({ title, description }: NotificationText, byteBudget: number): NotificationText {
  if (utf8ByteLength(title) + utf8ByteLength(description) <= byteBudget) return { title, description }
  const fittedTitle = truncateUtf8WithEllipsis(title, byteBudget)
  return {
    title: fittedTitle,
    description: truncateUtf8WithEllipsis(description, byteBudget - utf8ByteLength(fittedTitle)),
  }
}
