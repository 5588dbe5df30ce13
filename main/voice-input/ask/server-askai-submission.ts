import { createDeferred } from '#shared/async/deferred'
import { type AgentStreamOptions, type AgentStreamResult, openAgentStream } from './agent-stream'

export interface ServerAskAiSubmissionOptions extends Omit<AgentStreamOptions, 'entry' | 'onAccepted'> {
  readonly source: 'ring' | 'desktop_handoff'
}

export interface ServerAskAiSubmission {
  /** Rejects when the stream ends before the server has named the chat. */
  readonly accepted: Promise<{ readonly sessionId: string }>
  /** Never rejects. */
  readonly completed: Promise<AgentStreamResult['outcome']>
}

/** Asks the chat agent, with separate promises for acceptance and completion. */
export function submitServerAskAi({ source, ...options }: ServerAskAiSubmissionOptions): ServerAskAiSubmission {
  const { promise: accepted, resolve, reject } = createDeferred<{ readonly sessionId: string }>()
  const stream = openAgentStream({
    ...options,
    ...(source === 'ring' && { entry: 'ring' }),
    onAccepted: (sessionId) => resolve({ sessionId }),
  })
  const completed = stream.then(
    ({ outcome }) => {
      reject(new Error('AskAI stream ended before acceptance'))
      return outcome
    },
    (error: unknown) => {
      reject(error)
      return options.signal?.aborted ? 'aborted' : 'error'
    },
  )
  return { accepted, completed }
}
