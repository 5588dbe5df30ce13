/**
 * Defines errors that carry the details of a backend failure as fields, so that callers can branch
 * on them without parsing the message. The stage of a polish call selects the start of its
 * message.
 */
const STAGE_MESSAGES = {
  upload: 'Backend polish upload failed',
  polish_status: 'Polish status request failed',
} as const

/** A call of the polish service was answered with an HTTP failure. */
export class BackendTranscriptionHttpError extends Error {
  override readonly name = 'BackendTranscriptionHttpError'

  constructor(
    readonly stage: keyof typeof STAGE_MESSAGES,
    readonly httpStatus: number,
  ) {
    // Stage `upload` with status 502 gives "Backend polish upload failed (502)".
    super(`${STAGE_MESSAGES[stage]} (${httpStatus})`)
  }
}

export interface ServerAskAiErrorDetails {
  readonly businessCode?: number
  readonly httpStatus?: number
  readonly errorCode?: string
  readonly runId?: string | null
}

/** The agent or compose stream failed. */
export class ServerAskAiError extends Error {
  override readonly name = 'ServerAskAiError'
  readonly businessCode?: number
  readonly httpStatus?: number
  readonly errorCode?: string
  readonly runId?: string | null

  constructor(message: string, details: ServerAskAiErrorDetails = {}) {
    super(message)
    // Must follow `super`, after which the declared fields are initialised. Details that were not
    // passed stay undefined.
    Object.assign(this, details)
  }
}
