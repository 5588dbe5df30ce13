import {
  addRendererBreadcrumb,
  isReportedError,
  reportRendererError,
} from '#renderer/foundation/telemetry/renderer-reporter'
import { toastApi } from '#renderer/ui/toast-api'
import { businessCodeDisposition } from '#shared/backend-api/codes'
import { buildPayloadAttachment } from '#shared/diagnostic-feedback/json-attachment'
import { type AgentClientError, describeAgentError, toAgentClientError } from './agent-client-error'

type ReportContext = Record<string, unknown>

/** Failures of normal life: nobody can fix them in the code. */
function isExpected({ type, status, businessCode }: AgentClientError): boolean {
  if (type === 'aborted' || type === 'busy' || type === 'auth' || status === 401) return true
  if (type === 'network') return navigator.onLine === false
  return businessCode !== undefined && businessCodeDisposition(businessCode).disposition !== 'report'
}

function report(error: AgentClientError, scope: string, fingerprint: string[], context: ReportContext): void {
  const { type, details } = error
  const hasPayload = type === 'payload' || type === 'sse'
  reportRendererError(error, 'ai', {
    level: type === 'network' ? 'warning' : 'error',
    scope,
    fingerprint,
    extra: { details },
    contexts: { ai: context },
    attachment: (hasPayload && buildPayloadAttachment(details, { filename: 'details.json' })) || undefined,
  })
}

export function reportStreamError(error: AgentClientError, context: ReportContext): void {
  if (isExpected(error)) return
  if (error.type === 'network') report(error, 'stream-connect', ['connect'], context)
  else if (error.type === 'http') report(error, 'stream-http', ['http', String(error.status ?? 'unknown')], context)
  else report(error, 'stream-protocol', ['protocol', error.type], context)
}

export function reportStreamAnomaly(
  anomaly: 'unknown-event' | 'truncated',
  extra: ReportContext,
  context: ReportContext,
): void {
  reportRendererError(new Error(`Agent stream anomaly: ${anomaly}`), 'ai', {
    level: 'warning',
    scope: 'stream-protocol',
    fingerprint: ['protocol', anomaly],
    extra,
    contexts: { ai: context },
  })
}

export function isTargetGone(error: unknown): boolean {
  return toAgentClientError(error).status === 404
}

export function reportCommandError(failure: unknown, command: string, context: ReportContext = {}): void {
  const error = toAgentClientError(failure)
  if (isTargetGone(error)) addRendererBreadcrumb('ai', 'command target gone', { command, sessionId: context.sessionId })
  else if (!isExpected(error) && !isReportedError(failure))
    report(error, `command-${command}`, ['command', command, error.type], context)
}

export function showCommandError(error: unknown, command: string, context?: ReportContext): void {
  reportCommandError(error, command, context)
  toastApi.error(describeAgentError(error), { id: `agent-command:${command}` })
}
