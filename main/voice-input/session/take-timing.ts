import { getSettledTranscriptText } from '#shared/voice-input-domain/history-context'
import type { VoiceInputEvent } from '#shared/voice-input-domain/session-events'
import type { VoiceInputState } from '#shared/voice-input-domain/session-state'
import { logTiming, type SessionContext } from './session-context'

/** Logs how long the user waits for the microphone and for the first result. All times are monotonic. */
export interface TakeTiming {
  accepted(atMs: number): void
  firstPcm(): void
  captureReady(): void
  sourceStopped(atMs: number | null): void
  recordResult(previous: VoiceInputState, next: VoiceInputState, event: VoiceInputEvent, receivedAtMs: number): void
  forget(): void
}

type ResultOutcome = 'text' | 'empty' | 'failed' | 'accepted'

/** The first user-visible result of a stopped take, if this event carries it. */
function resolveOutcome(
  previous: VoiceInputState,
  next: VoiceInputState,
  event: VoiceInputEvent,
): ResultOutcome | null {
  const previousKind = previous.session.kind
  const nextKind = next.session.kind
  switch (event.type) {
    case 'WORKFLOW_FAILED':
    case 'TRANSCRIPTION_FAILED':
    case 'AI_FAILED':
      return 'failed'
    case 'AI_DONE': {
      const { resultType } = event.result
      if (previousKind !== 'thinking') return null
      return resultType === 'no_instruction' || resultType === 'not_found' ? 'empty' : 'text'
    }
    case 'SELECTION_TEXT_UNAVAILABLE':
      return previousKind === 'thinking' ? 'text' : null
    case 'SERVER_ASKAI_ACCEPTED':
      return previousKind === 'submitting' ? 'accepted' : null
    default: {
      const transcript = getSettledTranscriptText(previous, next, event)
      if (transcript === null || nextKind === 'thinking' || nextKind === 'submitting') return null
      return transcript.trim() === '' ? 'empty' : 'text'
    }
  }
}

function isSelectionTooLong(previous: VoiceInputState, next: VoiceInputState, event: VoiceInputEvent): boolean {
  if (event.type === 'COMPOSE_SELECTION_TOO_LONG') return true
  const isToastShown = next.toast?.kind === 'compose_selection_too_long'
  return isToastShown && getSettledTranscriptText(previous, next, event) !== null
}

export function createTakeTiming(context: SessionContext): TakeTiming {
  let acceptedAtMs: number | null = null
  let stoppedAtMs: number | null = null

  function logSinceAccepted(phase: string): void {
    if (acceptedAtMs !== null) logTiming(context, phase, context.monotonicNow() - acceptedAtMs)
  }

  return {
    accepted(atMs) {
      acceptedAtMs = atMs
      stoppedAtMs = null
    },
    firstPcm: () => logSinceAccepted('accepted_to_first_pcm'),
    captureReady() {
      logSinceAccepted('accepted_to_capture_ready')
      acceptedAtMs = null
    },
    sourceStopped(atMs) {
      stoppedAtMs = atMs
    },
    recordResult(previous, next, event, receivedAtMs) {
      if (stoppedAtMs === null || previous.session === next.session) return
      if (isSelectionTooLong(previous, next, event)) {
        stoppedAtMs = null
        return
      }
      const outcome = resolveOutcome(previous, next, event)
      if (outcome === null) return
      const phase = outcome === 'accepted' ? 'stopped_to_submission' : 'stopped_to_result'
      logTiming(context, phase, receivedAtMs - stoppedAtMs, { outcome })
      stoppedAtMs = null
    },
    forget() {
      acceptedAtMs = null
      stoppedAtMs = null
    },
  }
}
