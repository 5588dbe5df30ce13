import type { RedactionHints } from './identity-hints'
import { type ScrubText, scrubDeepWith } from './scrub-deep'
import { scrubString } from './scrub-string'
import { REDACTED, SENSITIVE_HEADER_NAMES } from './sensitive-names'

const EVENT_DATA_DEPTH = 8

// Contexts that describe the build and the machine's kind, written by the crash-reporting client itself.
const RESERVED_CONTEXT_NAMES: ReadonlySet<string> = new Set([
  'app',
  'browser',
  'cloud_resource',
  'culture',
  'device',
  'flags',
  'gpu',
  'os',
  'profile',
  'response',
  'runtime',
  'state',
  'trace',
])

type Fields = Record<string, unknown>

/** The parts of a crash-reporting event that may hold something private. */
export interface CrashEventFields {
  type?: unknown
  server_name?: unknown
  message?: unknown
  request?: Fields
  user?: Fields
  exception?: { values?: Fields[] }
  breadcrumbs?: Fields[]
  contexts?: Fields
  extra?: Fields
}

function scrubField(fields: Fields, name: string, scrub: ScrubText): void {
  const value = fields[name]
  if (typeof value === 'string') fields[name] = scrub(value)
}

/** The first parameter is known by its question mark, which a query string may lack. */
function scrubQueryString(query: string, scrub: ScrubText): string {
  return query.startsWith('?') ? scrub(query) : scrub(`?${query}`).slice(1)
}

function scrubHeaders(headers: Fields, scrub: ScrubText): Fields {
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => {
      if (SENSITIVE_HEADER_NAMES.has(name.toLowerCase())) return [name, REDACTED]
      return [name, typeof value === 'string' ? scrub(value) : value]
    }),
  )
}

// A label may itself hold quotes: it ends at one that a bracket follows.
const LABEL_SELECTOR = /(\[(?:title|aria-label|alt)=(["']))[^\r\n]*?\2(?=\])/gi

/** Scrubs the description of an element that the user touched: its selector stays, its label goes. */
export function scrubUiBreadcrumbMessage(message: string, scrub: ScrubText = scrubString): string {
  return scrub(message.replace(LABEL_SELECTOR, `$1${REDACTED}$2`))
}

function scrubRequest(request: Fields, scrub: ScrubText): void {
  scrubField(request, 'url', scrub)
  scrubField(request, 'query_string', (query) => scrubQueryString(query, scrub))
  if (request.headers) request.headers = scrubHeaders(request.headers as Fields, scrub)
  if (request.cookies !== undefined && request.cookies !== null) request.cookies = REDACTED
}

function scrubException(exception: Fields, scrub: ScrubText): void {
  scrubField(exception, 'value', scrub)
  const { frames = [] } = (exception.stacktrace ?? {}) as { frames?: Fields[] }
  for (const frame of frames) {
    scrubField(frame, 'filename', scrub)
    scrubField(frame, 'abs_path', scrub)
  }
}

function scrubBreadcrumb(breadcrumb: Fields, scrub: ScrubText): void {
  const isUi = typeof breadcrumb.category === 'string' && breadcrumb.category.startsWith('ui.')
  scrubField(breadcrumb, 'message', isUi ? (message) => scrubUiBreadcrumbMessage(message, scrub) : scrub)
  if (breadcrumb.data !== undefined) breadcrumb.data = scrubDeepWith(breadcrumb.data, EVENT_DATA_DEPTH, scrub)
}

function scrubContexts(contexts: Fields, scrub: ScrubText): Fields {
  return Object.fromEntries(
    Object.entries(contexts).map(([name, context]) => [
      name,
      RESERVED_CONTEXT_NAMES.has(name) ? context : scrubDeepWith(context, EVENT_DATA_DEPTH, scrub),
    ]),
  )
}

/** Scrubs an event of the crash-reporting client in place, every text in it by `scrub`, and gives it back. */
export function scrubSentryEventWith<Event extends object>(event: Event, scrub: ScrubText): Event {
  const fields = event as CrashEventFields
  if (typeof fields.server_name === 'string') fields.server_name = '[REDACTED_HOST]'
  if (fields.request) scrubRequest(fields.request, scrub)
  if (fields.user?.email) fields.user.email = REDACTED
  scrubField(fields as Fields, 'message', scrub)
  for (const exception of fields.exception?.values ?? []) scrubException(exception, scrub)
  for (const breadcrumb of fields.breadcrumbs ?? []) scrubBreadcrumb(breadcrumb, scrub)
  if (fields.contexts) fields.contexts = scrubContexts(fields.contexts, scrub)
  if (fields.extra) fields.extra = scrubDeepWith(fields.extra, EVENT_DATA_DEPTH, scrub) as Fields
  return event
}

export function scrubSentryEventWithHints<Event extends object>(event: Event, hints?: RedactionHints): Event {
  return scrubSentryEventWith(event, (text) => scrubString(text, hints))
}

/** Scrubs with the general rules, where nothing is known of the machine and its user. */
export function scrubSentryEvent<Event extends object>(event: Event): Event {
  return scrubSentryEventWithHints(event)
}
