/*
 * Checks a request, cancels the one before it and streams the new one, reporting its course
 * through the callbacks. `start` does the checks and owns the abort controller in `current`, while
 * `run` does the waiting. The signal ties them together: `run` looks at it after each wait and
 * goes quiet once it is aborted.
 */
import { ServerAskAiError } from '#main/backend-client/backend-errors'
import { COMPOSE_MAX_SELECTED_TEXT_LENGTH } from '#shared/voice-input-domain/compose-request'
import type {
  AiQueryCallbacks,
  AiQueryRequest,
  AiQueryWorkflow,
  ComposeTelemetryContext,
} from '../ports/ask-ai-services'
import { openComposeStream } from './compose-stream'

/** Asks the assistant. One request runs at a time: a newer one cancels it, and it then reports nothing more. */
export function createAiQueryWorkflow(callbacks: AiQueryCallbacks): AiQueryWorkflow {
  // Stays set after a request has ended; aborting it then has no effect.
  let current: AbortController | null = null

  /** `request` has passed its checks. */
  async function run(request: AiQueryRequest, { signal }: AbortController): Promise<void> {
    const { intent, query, selectedText, sessionId } = request
    const startedAtMs = performance.now()
    let toolStagesCount = 0
    // A function and not a value, so that the elapsed time and the number of tool stages are those
    // at the moment of failure.
    const describeAttempt = (): ComposeTelemetryContext => ({
      trigger: request.trigger ?? (intent === 'selection' ? 'selection_auto' : 'query_toggle'),
      hasSelection: Boolean(selectedText),
      instructionLength: query.trim().length,
      selectedTextLength: selectedText?.length ?? 0,
      toolStagesCount,
      elapsedMs: Math.round(performance.now() - startedAtMs),
    })

    // A session that cannot be resolved counts as being signed out. The signal is tested before
    // the result, so a request cancelled during this wait does not report a sign-in failure.
    const session = await callbacks.resolveSession().catch(() => null)
    if (signal.aborted) return
    if (session === null) {
      callbacks.onFailure('ASK_AI_AUTH', undefined, describeAttempt(), sessionId)
      return
    }
    // Thinking starts once there is a session, so a signed-out user gets the failure alone.
    callbacks.onThinkingStarted(sessionId)
    try {
      const result = await openComposeStream({
        ...session,
        clientMeta: callbacks.getClientMeta?.(),
        instruction: query,
        selectedText,
        signal,
        onToolStage(stage) {
          toolStagesCount += 1
          callbacks.onToolStage(stage, sessionId)
        },
      })
      // The result may arrive just as the request is cancelled, so the signal is tested even when
      // the stream ended well.
      if (signal.aborted || result.outcome === 'aborted') return
      const { reply: body, resultType, apply, runId, truncated } = result
      callbacks.onDone({ body, resultType, apply, runId, truncated }, sessionId)
    } catch (error) {
      // Cancelling can make the stream reject. That is no failure to report, and a newer request
      // may already be running.
      if (signal.aborted) return
      const isEmpty = error instanceof ServerAskAiError && error.errorCode === 'empty_reply'
      callbacks.onFailure(isEmpty ? 'ASK_AI_EMPTY' : 'ASK_AI_FAILED', error, describeAttempt(), sessionId)
    }
  }

  return {
    start(request) {
      // The default lets a missing selection be measured like an empty one. A question may go
      // without a selection; the intent 'selection' may not.
      const { intent, query, selectedText = '', sessionId } = request
      // A request that cannot be sent leaves the running one alone.
      if (query.trim() === '') return
      if (intent === 'selection' && selectedText === '') {
        callbacks.onFailure('ASK_AI_EMPTY_SELECTION', undefined, undefined, sessionId)
        return
      }
      // A text of exactly the maximum length passes.
      if (selectedText.length > COMPOSE_MAX_SELECTED_TEXT_LENGTH) {
        callbacks.onSelectionTooLong(sessionId)
        return
      }
      // The old request is aborted before the new one starts, so callbacks of the two do not mix.
      current?.abort()
      current = new AbortController()
      void run(request, current)
    },
    cancel() {
      // A cancelled request makes no closing callback, so the caller has to reset its own display.
      current?.abort()
      current = null
    },
  }
}
