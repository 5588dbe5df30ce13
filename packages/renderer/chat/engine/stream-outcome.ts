import type { EditInput, SendInput } from '#renderer/data/agent/agent-chat-request'
import { AgentClientError } from '#renderer/data/agent/agent-client-error'
import type { TerminalEvent } from '#renderer/data/agent/agent-stream-events'

/** What a stream serves. A failed operation is also what its notice offers to run again. */
export type AgentStreamOperation =
  | { readonly type: 'send'; readonly messageId: string; readonly input: SendInput }
  | { readonly type: 'edit'; readonly input: EditInput }
  | { readonly type: 'retry'; readonly sessionId: string; readonly messageId: string }
  | { readonly type: 'resume'; readonly sessionId: string }

export interface AcceptedRun {
  readonly sessionId: string
  /** The question that the run answers. */
  readonly messageId: string
}

export type StreamEnding =
  | TerminalEvent
  | { readonly type: 'local_aborted' }
  | { readonly type: 'local_error' | 'local_interrupted'; readonly error: AgentClientError }

export interface AgentStreamResult {
  readonly operation: AgentStreamOperation
  readonly accepted?: AcceptedRun
  readonly ending: StreamEnding
}

export type ConversationNotice =
  | { readonly kind: 'aborted'; readonly action: AgentStreamOperation }
  | { readonly kind: 'error'; readonly error: unknown; readonly action?: AgentStreamOperation }
  /** The run may still be alive on the server. */
  | { readonly kind: 'uncertain'; readonly action: AgentStreamOperation; readonly isExhausted?: boolean }

/** An accepted question is answered again. Any other is sent again, under its old id, so that it is never stored twice. */
export function recoveryActionFor({ operation, accepted }: AgentStreamResult): AgentStreamOperation {
  return accepted === undefined ? operation : { type: 'retry', ...accepted }
}

export function toServerStreamError({
  code,
  message,
  businessCode,
}: Extract<TerminalEvent, { type: 'error' }>): AgentClientError {
  return new AgentClientError('sse', { details: code ?? message, businessCode })
}

export function resolveStreamOutcome(result: AgentStreamResult): ConversationNotice | null {
  const { ending, accepted, operation } = result
  switch (ending.type) {
    case 'aborted':
    case 'local_aborted':
      return { kind: 'aborted', action: recoveryActionFor(result) }
    case 'error':
      return { kind: 'error', error: toServerStreamError(ending), action: recoveryActionFor(result) }
    case 'local_error':
      return { kind: 'error', error: ending.error, action: recoveryActionFor(result) }
    case 'local_interrupted':
      return {
        kind: 'uncertain',
        action: accepted === undefined ? operation : { type: 'resume', sessionId: accepted.sessionId },
      }
    default:
      return null
  }
}
