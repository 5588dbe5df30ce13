/*
 * Fills the contracts of the ask-AI services with answers that fail at once, through the callbacks
 * and results callers already handle.
 */
import type {
  CreateAiQueryWorkflow,
  CreateMainChatSubmissionManager,
  HandleComposeWorkflowFailure,
} from '../voice-input/session/ask-ai-services'

/** Answers every question with "not available", as long as nothing can be asked. */
export const createAiQueryWorkflow: CreateAiQueryWorkflow = ({ onFailure }) => ({
  // The failure is delivered inside `start`, before it returns, which leaves `cancel` nothing to
  // stop.
  start: ({ sessionId }) => onFailure('ASK_AI_FAILED', new Error('Not available'), undefined, sessionId),
  cancel() {},
})

/**
 * The original error is ignored; code, time and session pass through unchanged.
 */
export const handleComposeWorkflowFailure: HandleComposeWorkflowFailure = (code, _, { atMs, sessionId }) => ({
  type: 'AI_FAILED',
  atMs,
  sessionId,
  code,
  message: 'Not available',
  composeCategory: 'unavailable',
})

export const createMainChatSubmissionManager: CreateMainChatSubmissionManager = () => ({
  // Both promises resolve with a failure value instead of rejecting, so a caller must check the
  // value.
  submit: () => ({
    settled: Promise.resolve({ status: 'failed', code: 'ASK_AI_FAILED', failureKind: 'generic' }),
    completed: Promise.resolve('error'),
  }),
  awaitActiveStreams: async () => {},
  destroy: async () => {},
})
