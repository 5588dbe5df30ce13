export interface CrashTrace {
  readonly traceId: string
  readonly eventId: string
}

/** The place of the feedback button on the error pages. Diagnostic feedback is switched off, so it is empty. */
export function ErrorFeedbackSlot(_props: { fault?: CrashTrace }) {
  return null
}
