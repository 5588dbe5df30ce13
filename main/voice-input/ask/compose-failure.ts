/*
 * Turns a failed compose request into a WORKFLOW_FAILED event and decides how it is reported. The
 * handler first looks for a business code of the language model, which goes straight into the
 * event. Every other failure is classified into a category and a report level, reported, and then
 * returned with that category. An event therefore carries either `businessCode` or
 * `composeCategory`, not both. Nothing is remembered between calls.
 */
import { ServerAskAiError } from '#main/backend-client/backend-errors'
import type { MainLogger } from '#main/lib/logger'
import type { DesktopReporter } from '#main/lib/reporter'
import { API_CODE, LANGUAGE_MODEL_CODES } from '#shared/backend-api/codes'
import type { VoiceInputComposeErrorCategory } from '#shared/voice-input-domain/compose-request'
import type {
  ComposeFailureCode,
  ComposeTelemetryContext,
  HandleComposeWorkflowFailure,
} from '../ports/ask-ai-services'
import { extractTransportNetworkCode } from '../speech/transcription-failure'
import { sanitizeErrorCode, sanitizeRunId } from './server-payload'

/**
 * Used when the caller passes no telemetry, so that reporting can read the fields without checking
 * for them.
 */
const DEFAULT_COMPOSE_FAILURE_TELEMETRY: ComposeTelemetryContext = {
  trigger: 'query_toggle',
  hasSelection: false,
  instructionLength: 0,
  selectedTextLength: 0,
  toolStagesCount: 0,
  elapsedMs: 0,
}

/** The message category for the user, and what to report. */
interface ComposeFailureDecision {
  readonly category: VoiceInputComposeErrorCategory
  readonly report: 'none' | 'breadcrumb' | 'warning' | 'error'
  /**
   * For a network failure this is the transport code or `offline`, even if the server error had a
   * code of its own.
   */
  readonly errorCode: string
}

function isAuthServerError({ httpStatus, businessCode, errorCode }: ServerAskAiError): boolean {
  // Trimmed and upper-cased before comparing, so ` unauthorized ` counts as a refusal too.
  const code = sanitizeErrorCode(errorCode)?.toUpperCase()
  const isRefused = code === 'UNAUTHORIZED' || code === 'UNAUTHENTICATED'
  return httpStatus === 401 || businessCode === API_CODE.unauthorized || isRefused
}

/**
 * The first source that has something wins: the server's code if it passes the pattern, the empty
 * reply, the HTTP status, the business code. An error with status 502, business code 7 and no
 * usable code becomes `http_502`.
 */
function resolveComposeErrorCode(code: ComposeFailureCode, error: ServerAskAiError | null): string {
  const known = sanitizeErrorCode(error?.errorCode)
  if (known !== null) return known
  if (code === 'ASK_AI_EMPTY') return 'empty_reply'
  if (error?.httpStatus !== undefined) return `http_${error.httpStatus}`
  return error?.businessCode === undefined ? 'unexpected_error' : `business_${error.businessCode}`
}

/**
 * The order of the checks decides. A 401 is `auth` even when the machine is offline, because the
 * connection is looked at only afterwards.
 */
function classifyComposeFailure(code: ComposeFailureCode, cause: unknown, isOnline: boolean): ComposeFailureDecision {
  const serverError = cause instanceof ServerAskAiError ? cause : null
  const errorCode = resolveComposeErrorCode(code, serverError)
  if (code === 'ASK_AI_EMPTY_SELECTION') return { category: 'unavailable', report: 'none', errorCode }
  if (code === 'ASK_AI_AUTH' || (serverError !== null && isAuthServerError(serverError))) {
    return { category: 'auth', report: 'none', errorCode }
  }
  // When offline, the cause is not examined: whatever got this far, an overlong selection
  // included, counts as a network failure.
  const networkCode = isOnline ? extractTransportNetworkCode(cause) : 'offline'
  if (networkCode !== undefined) return { category: 'network', report: 'breadcrumb', errorCode: networkCode }
  // The comparison narrows `errorCode` to this one literal, which is why it can serve as the
  // category as well.
  if (errorCode === 'selection_too_long') return { category: errorCode, report: 'warning', errorCode }
  return { category: 'unavailable', report: 'error', errorCode }
}

export interface ComposeFailureHandlerOptions {
  readonly log: MainLogger
  readonly reporter: DesktopReporter
}

/** Reports name codes and lengths, never what was asked or selected. */
export function createComposeFailureHandler(options: ComposeFailureHandlerOptions): HandleComposeWorkflowFailure {
  const { log, reporter } = options

  function report(
    { report: kind, errorCode }: ComposeFailureDecision,
    cause: unknown,
    { isOnline, telemetry }: { readonly isOnline: boolean; readonly telemetry: ComposeTelemetryContext },
  ): void {
    const { trigger, hasSelection, elapsedMs } = telemetry
    // Any other cause yields a null status and no run id.
    const { httpStatus = null, runId } = cause instanceof ServerAskAiError ? cause : {}
    const details = { kind: 'voice-input', key: ['compose', errorCode] } as const
    const extra = { run_id: sanitizeRunId(runId), httpStatus, errorCode, ...telemetry }
    switch (kind) {
      case 'none':
        break
      case 'breadcrumb':
        reporter.addDesktopBreadcrumb({
          category: 'voice-input.compose',
          message: 'Compose network unavailable',
          level: 'warning',
          data: { offline: !isOnline, errorCode, trigger, hasSelection, elapsedMs },
        })
        break
      case 'warning':
        reporter.reportDesktopWarning('Compose selection length validation drift', { ...details, extra })
        break
      case 'error':
        log.info('voice-input', 'compose request failed', { errorCode, httpStatus, trigger, hasSelection })
        // The reported error is a new one with only the code in its text; the message and stack of
        // `cause` are not passed on.
        reporter.reportDesktopError(new Error(`Compose workflow failed: ${errorCode}`), { ...details, extra })
        break
    }
  }

  return (code, cause, { atMs, isOnline, telemetry = DEFAULT_COMPOSE_FAILURE_TELEMETRY, sessionId }) => {
    // Checked before classification, so a language model code takes this path whatever the HTTP
    // status or connection, and the reporter hears nothing of it.
    const businessCode = cause instanceof ServerAskAiError ? cause.businessCode : undefined
    if (businessCode !== undefined && LANGUAGE_MODEL_CODES.includes(businessCode)) {
      // No fault of ours. The code says more to the user than any category.
      log.info('voice-input', 'the language model gave no answer', { businessCode })
      return { type: 'WORKFLOW_FAILED', atMs, code, message: '', businessCode, sessionId }
    }
    const decision = classifyComposeFailure(code, cause, isOnline)
    report(decision, cause, { isOnline, telemetry })
    return { type: 'WORKFLOW_FAILED', atMs, code, message: '', composeCategory: decision.category, sessionId }
  }
}
