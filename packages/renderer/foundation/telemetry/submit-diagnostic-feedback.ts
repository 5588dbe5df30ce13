import { generateProvisionalHexEventId, normalizeEventId } from '#shared/diagnostic-feedback/event-id'
import { ANONYMOUS_FEEDBACK_EXTRA_KEY } from '#shared/diagnostic-feedback/feedback-terms'
import { pageCrashClient } from './page-crash-client'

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

/** Sends a user's diagnostic report with its files. */
export async function submitDiagnosticFeedback(feedback: DiagnosticFeedback): Promise<SubmittedFeedback> {
  const { payload, url, source, user, desktopSentryActive } = feedback
  const notSent = { eventId: generateProvisionalHexEventId(), telemetryEnabled: false }
  try {
    const client = await pageCrashClient.settled
    const isEnabled = client?.getClient()?.getOptions().enabled !== false
    if (client === null || !isEnabled || desktopSentryActive === false) return notSent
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
    return { eventId: normalizeEventId(eventId), telemetryEnabled: true }
  } catch {
    // The caller keeps the report and says that it was not sent.
    return notSent
  }
}
