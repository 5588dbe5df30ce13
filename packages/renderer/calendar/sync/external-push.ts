import type { CalendarProvider } from '#shared/backend-api/external-calendars'
import { createListeners } from '#shared/state/listeners'

const listeners = createListeners<[CalendarProvider]>()

/** Called when the backend reports a change in a calendar of this provider. */
export const announceExternalChange = listeners.emit

export const onExternalChange = listeners.add
