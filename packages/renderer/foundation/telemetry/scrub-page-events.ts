import type { ErrorEvent, Event, EventHint, Log, makeFetchTransport } from '@sentry/browser'
import { scrubAttachments } from '#shared/diagnostic-feedback/feedback-scrub-processor'
import { scrubSentryEvent, scrubUiBreadcrumbMessage } from '#shared/diagnostic-feedback/scrub-crash-event'
import { scrubDeepWith } from '#shared/diagnostic-feedback/scrub-deep'
import { scrubString } from '#shared/diagnostic-feedback/scrub-string'

// Measurements and logs name elements of the page by their labels, too.
const scrubText = (text: string) => scrubUiBreadcrumbMessage(text)
const scrubData = <Data>(data: Data) => scrubDeepWith(data, 8, scrubText) as Data

export function scrubErrorEvent(event: ErrorEvent, hint: EventHint): ErrorEvent {
  scrubAttachments(hint.attachments ?? [])
  return scrubSentryEvent(event)
}

/** Scrubs a measurement: the URLs of its requests is in its spans and in its trace. */
export function scrubTransaction<Transaction extends Event>(event: Transaction): Transaction {
  scrubSentryEvent(event)
  const trace = event.contexts?.trace
  if (trace?.data !== undefined) trace.data = scrubData(trace.data)
  for (const span of event.spans ?? []) {
    if (span.description !== undefined) span.description = scrubText(span.description)
    span.data = scrubData(span.data)
  }
  return event
}

/** Scrubs the list of visited URLs that comes with a replay; other events have their own scrubbers. */
export function scrubReplayEvent<ReplayEvent extends Event & { urls?: string[] }>(event: ReplayEvent): ReplayEvent {
  if (event.type !== 'replay_event') return event
  if (event.urls !== undefined) event.urls = event.urls.map((url) => scrubString(url))
  return scrubSentryEvent(event)
}

export function scrubLog(log: Log): Log {
  return { ...log, message: scrubText(String(log.message)), attributes: scrubData(log.attributes) }
}

/** The recorder notes the page's URL by itself; everything else that it keeps was masked or scrubbed before. */
function scrubRecording(recording: string): string {
  return recording.replace(/"href":("(?:[^"\\]|\\.)*")/g, (_, href: string) => `"href":${scrubString(href)}`)
}

/** Wraps the client's transport, to scrub the recordings that no client hook exposes. */
export function scrubRecordings(makeTransport: typeof makeFetchTransport): typeof makeFetchTransport {
  return (options) => {
    const transport = makeTransport(options)
    return {
      ...transport,
      send(envelope) {
        for (const item of envelope[1]) {
          if (item[0].type === 'replay_recording' && typeof item[1] === 'string') {
            item[1] = scrubRecording(item[1])
            item[0].length = new TextEncoder().encode(item[1]).length
          }
        }
        return transport.send(envelope)
      },
    }
  }
}
