import { createParser } from 'eventsource-parser'

export interface SseEvent {
  /** "message" when the frame names none. */
  readonly event: string
  readonly data: string
  readonly id?: string
}

export function createSseParser({ onEvent }: { onEvent: (event: SseEvent) => void }): { feed(text: string): void } {
  return createParser({
    onEvent: ({ event = 'message', data, id }) => onEvent({ event, data, ...(id !== undefined && { id }) }),
  })
}

/** The events that each read completes, possibly none. One that the body leaves unfinished is dropped. */
export async function* readSseEvents(
  read: () => Promise<{ readonly done: boolean; readonly value?: Uint8Array }>,
): AsyncGenerator<readonly SseEvent[]> {
  const events: SseEvent[] = []
  const parser = createSseParser({ onEvent: (event) => events.push(event) })
  const decoder = new TextDecoder()
  for (;;) {
    const { done, value } = await read()
    parser.feed(decoder.decode(value, { stream: !done }))
    yield events.splice(0)
    if (done) return
  }
}
