import type { Breadcrumb, Event, EventHint, Log, makeFetchTransport } from '@sentry/browser'
import { scrubAttachments } from '#shared/diagnostic-feedback/feedback-scrub-processor'
import { sanitizeDiagnosticNavigationUrl } from '#shared/diagnostic-feedback/navigation-url'
import { scrubSentryEventWith, scrubUiBreadcrumbMessage } from '#shared/diagnostic-feedback/scrub-crash-event'
import { scrubDeepWith } from '#shared/diagnostic-feedback/scrub-deep'
import { scrubString } from '#shared/diagnostic-feedback/scrub-string'

const ADDRESS = /(?:[a-z][a-z\d+.-]{0,20}:\/|(?<![^\s"'`(]))\/[^\s"'`<>]+/gi
const ORIGIN = /^(?:[^/]+:\/\/[^/?#]*)?/
// Such as "/assets/note-page-B7x2.js" and "/(authenticated)/boards/$noteId".
const OWN_FILE_OR_ROUTE = /^\/(?:assets\/|\()/
// A user's file has its name at the end of its address.
const FILE_NAME = /\/[^/]+\.[^/]+$/

/** Ids tell what a user reads, and queries what they look for. */
function reduceToRoute(address: string): string {
  const [origin = ''] = ORIGIN.exec(address) ?? []
  const path = address.slice(origin.length).replace(/[?#].*/, '')
  if (OWN_FILE_OR_ROUTE.test(path)) return origin + path
  return origin + sanitizeDiagnosticNavigationUrl(path).replace(FILE_NAME, '/:id')
}

const scrubText = (text: string) => scrubString(text).replace(ADDRESS, reduceToRoute)

// Measurements and logs name elements of the page by their labels, too.
const scrubLabels = (text: string) => scrubUiBreadcrumbMessage(text, scrubText)
export const scrubData = <Data>(data: Data) => scrubDeepWith(data, 8, scrubLabels) as Data

/** Every event, replay and report takes its breadcrumbs along. */
export function scrubBreadcrumb(breadcrumb: Breadcrumb): Breadcrumb {
  return { ...breadcrumb, ...scrubData({ message: breadcrumb.message, data: breadcrumb.data }) }
}

export function scrubEvent<Any extends Event>(event: Any, hint: EventHint): Any {
  scrubAttachments(hint.attachments ?? [])
  return scrubSentryEventWith(event, scrubText)
}

/** Scrubs a measurement, or a part of one: it names the URLs of requests, and what was clicked. */
export function scrubSpan<Span extends { description?: string; data: object }>(span: Span): Span {
  const { description, data } = span
  return { ...span, description: description && scrubLabels(description), data: scrubData(data) }
}

/** Scrubs the list of visited URLs that comes with a replay; other events have their own scrubbers. */
export function scrubReplayEvent<ReplayEvent extends Event & { urls?: string[] }>(event: ReplayEvent): ReplayEvent {
  if (event.type !== 'replay_event') return event
  if (event.urls !== undefined) event.urls = event.urls.map(scrubText)
  if (event.transaction !== undefined) event.transaction = scrubText(event.transaction)
  return scrubSentryEventWith(event, scrubText)
}

export function scrubLog(log: Log): Log {
  return { ...log, message: scrubLabels(String(log.message)), attributes: scrubData(log.attributes) }
}

/** The recorder notes the page's URL by itself; everything else that it keeps was masked or scrubbed before. */
function scrubRecording(recording: string): string {
  return recording.replace(/"href":("(?:[^"\\]|\\.)*")/g, (_, href: string) => `"href":${scrubText(href)}`)
}

/** Wraps the client's transport, to scrub what no client hook exposes: the recordings, and the name of the trace. */
export function scrubEnvelopes(makeTransport: typeof makeFetchTransport): typeof makeFetchTransport {
  return (options) => {
    const transport = makeTransport(options)
    return {
      ...transport,
      send(envelope) {
        const { trace } = envelope[0] as { trace?: { transaction?: string } }
        if (trace?.transaction !== undefined) trace.transaction = scrubText(trace.transaction)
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
