import { ANONYMOUS_FEEDBACK_EXTRA_KEY } from './feedback-terms'
import type { RedactionHints } from './identity-hints'
import { ATTACHMENT_SCRUB_DEPTH } from './json-attachment'
import { sanitizeDiagnosticNavigationUrl } from './navigation-url'
import { type CrashEventFields, scrubSentryEventWithHints } from './scrub-crash-event'
import { scrubDeep } from './scrub-deep'
import { scrubString } from './scrub-string'
import { REDACTED } from './sensitive-names'

type Fields = Record<string, unknown>

export interface CrashEventAttachment {
  filename: string
  contentType?: string
  data: string | Uint8Array
}

export interface FeedbackScrubOptions {
  getIdentityHints?(): RedactionHints | undefined
  /** Keeps the mark of anonymous feedback, for the process that sends the event and removes its user. */
  readonly preserveAnonymousSentinelForIpc?: boolean
}

function readHints({ getIdentityHints }: FeedbackScrubOptions): RedactionHints | undefined {
  try {
    return getIdentityHints?.()
  } catch {
    // The general rules still apply.
    return undefined
  }
}

function sanitizeUrlField(fields: unknown, name: string): void {
  if (typeof fields !== 'object' || fields === null) return
  const url = (fields as Fields)[name]
  if (typeof url === 'string') (fields as Fields)[name] = sanitizeDiagnosticNavigationUrl(url)
}

function scrubUser(event: CrashEventFields, isAnonymous: boolean, keepsSentinel: boolean): void {
  if (!isAnonymous) {
    if (event.user?.username !== undefined) event.user.username = REDACTED
    return
  }
  delete event.user
  if (keepsSentinel || event.extra === undefined) return
  delete event.extra[ANONYMOUS_FEEDBACK_EXTRA_KEY]
  if (Object.keys(event.extra).length === 0) delete event.extra
}

function scrubFeedbackContexts(contexts: Fields, hints?: RedactionHints): Fields {
  const scrubbed = Object.fromEntries(
    Object.entries(contexts).map(([name, context]) => [
      name,
      name === 'trace' ? context : scrubDeep(context, ATTACHMENT_SCRUB_DEPTH, hints),
    ]),
  )
  const feedback = scrubbed.feedback as Fields | undefined
  if (feedback?.contact_email !== undefined) feedback.contact_email = REDACTED
  if (feedback?.name !== undefined) feedback.name = REDACTED
  sanitizeUrlField(feedback, 'url')
  return scrubbed
}

function scrubJsonText(text: string, hints?: RedactionHints): string {
  try {
    return scrubString(JSON.stringify(scrubDeep(JSON.parse(text), ATTACHMENT_SCRUB_DEPTH, hints)), hints)
  } catch {
    // A cut file is no longer JSON, but still a text.
    return scrubString(text, hints)
  }
}

/** Scrubs the files that travel with an event. Bytes that are not text stay as they are. */
export function scrubAttachments(attachments: CrashEventAttachment[], hints?: RedactionHints): void {
  for (const attachment of attachments) {
    const contentType = attachment.contentType?.toLowerCase() ?? ''
    const isJson = contentType.includes('application/json') || /\.json$/i.test(attachment.filename)
    const isText = isJson || contentType.startsWith('text/') || /\.(?:log|txt)$/i.test(attachment.filename)
    const scrub = isJson ? scrubJsonText : scrubString
    attachment.filename = scrubString(attachment.filename, hints)
    if (typeof attachment.data === 'string') attachment.data = scrub(attachment.data, hints)
    else if (isText) attachment.data = new TextEncoder().encode(scrub(new TextDecoder().decode(attachment.data), hints))
  }
}

/** Makes the event processor that scrubs user feedback and its files; it leaves all other events alone. */
export function createFeedbackScrubProcessor(options: FeedbackScrubOptions = {}) {
  return <Event extends object>(event: Event, hint?: { attachments?: CrashEventAttachment[] }): Event => {
    const fields = event as CrashEventFields
    if (fields.type !== 'feedback') return event
    const hints = readHints(options)
    const isAnonymous = fields.extra?.[ANONYMOUS_FEEDBACK_EXTRA_KEY] === true

    // The contexts hold the feedback itself and are scrubbed deeper than those of other events.
    const { contexts } = fields
    delete fields.contexts
    scrubSentryEventWithHints(event, hints)
    sanitizeUrlField(fields, 'transaction')
    sanitizeUrlField(fields.request, 'url')
    for (const breadcrumb of fields.breadcrumbs ?? []) {
      sanitizeUrlField(breadcrumb.data, 'from')
      sanitizeUrlField(breadcrumb.data, 'to')
    }
    scrubUser(fields, isAnonymous, options.preserveAnonymousSentinelForIpc === true)
    if (contexts !== undefined) fields.contexts = scrubFeedbackContexts(contexts, hints)
    scrubAttachments(hint?.attachments ?? [], hints)
    return event
  }
}
