import { withinBudget } from '#shared/async/within-budget'
import { generateProvisionalHexEventId, normalizeEventId } from '#shared/diagnostic-feedback/event-id'
import { ANONYMOUS_FEEDBACK_EXTRA_KEY } from '#shared/diagnostic-feedback/feedback-terms'
import { type PageCrashClient, pageCrashClient } from './page-crash-client'

type CrashClient = NonNullable<ReturnType<PageCrashClient['getClient']>>

export interface DiagnosticFeedback {
  readonly payload: {
    readonly files: readonly { filename: string; data: string; contentType: string }[]
    readonly sanitizedMessage: string
    readonly tags: Readonly<Record<string, string>>
    readonly associatedEventId?: string
  }
  readonly url?: string
  readonly source?: string
  /** Null sends the feedback without any user. */
  readonly user?: { readonly id: string } | null
  readonly desktopSentryActive?: boolean
}

export interface SubmittedFeedback {
  readonly eventId: string
  /** False says that nothing was sent. */
  readonly telemetryEnabled: boolean
}

/** A service that does not answer in this time counts as out of reach. */
const SEND_TIMEOUT_MS = 30_000
const CLIENT_TIMEOUT_MS = 5000

/** Starts to listen for what becomes of events. The returned function tells whether the service took the given one. */
function watchDelivery(client: CrashClient): (eventId: string) => Promise<boolean> {
  const taken = new Map<string, boolean>()
  let settle = () => {}
  const off = client.on('afterSendEvent', ({ event_id: id }, { statusCode = 0 }) => {
    if (id !== undefined) taken.set(id, statusCode >= 200 && statusCode < 300)
    settle()
  })
  return (eventId) =>
    new Promise((resolve) => {
      function finish(): void {
        off()
        clearTimeout(timer)
        resolve(taken.get(eventId) === true)
      }
      const timer = setTimeout(finish, SEND_TIMEOUT_MS)
      settle = () => taken.has(eventId) && finish()
      settle()
    })
}

/** Sends a user's diagnostic report with its files, and waits until the service has it. */
export async function submitDiagnosticFeedback(feedback: DiagnosticFeedback): Promise<SubmittedFeedback> {
  const { payload, url, source, user, desktopSentryActive } = feedback
  const notSent = { eventId: generateProvisionalHexEventId(), telemetryEnabled: false }
  try {
    // The client's code may never have loaded.
    const loaded = await withinBudget(pageCrashClient.settled, CLIENT_TIMEOUT_MS)
    const client = loaded.kind === 'completed' ? loaded.value : null
    const sender = client?.getClient()
    if (!client || !sender || sender.getOptions().enabled === false || desktopSentryActive === false) return notSent
    const waitForDelivery = watchDelivery(sender)
    const { sanitizedMessage: message, tags, associatedEventId } = payload
    const eventId = client.withScope((scope) => {
      if (user !== undefined) scope.setUser(user)
      if (user === null) {
        scope.setExtra(ANONYMOUS_FEEDBACK_EXTRA_KEY, true)
        scope.addEventProcessor(({ user: _, ...event }) => event)
      }
      const attachments = payload.files.map(({ filename, data, contentType }) => ({ filename, data, contentType }))
      return client.captureFeedback(
        { message, tags: { ...tags }, associatedEventId, url, source },
        { attachments },
        scope,
      )
    })
    return { eventId: normalizeEventId(eventId), telemetryEnabled: await waitForDelivery(eventId) }
  } catch {
    // The caller keeps the report and says that it was not sent.
    return notSent
  }
}
