import { createParser } from 'eventsource-parser'

export interface SseEvent {
  /** "message" when the frame names none. */
  readonly event: string
  readonly data: string
  readonly id?: string
}

export interface SseParser {
  feed(text: string): void
  /** Drops a frame that the body left unfinished. */
  end(): void
}

export function createSseParser({ onEvent }: { onEvent: (event: SseEvent) => void }): SseParser {
  const parser = createParser({
    onEvent: ({ event = 'message', data, id }) => onEvent({ event, data, ...(id !== undefined && { id }) }),
  })
  return { feed: parser.feed, end: () => parser.reset() }
}
