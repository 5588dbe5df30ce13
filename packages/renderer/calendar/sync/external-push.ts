import type { CalendarProvider } from '#shared/backend-api/external-calendars'

type Listener = (provider: CalendarProvider) => void

const listeners = new Set<Listener>()

/** Called when the backend reports a change in a calendar of this provider. */
export function announceExternalChange(provider: CalendarProvider): void {
  for (const listener of [...listeners]) listener(provider)
}

export function onExternalChange(listener: Listener): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}
