import type { NewVoiceInputHistoryEntry, VoiceInputHistoryEntry } from './history-entry'
import type { ReadableContextCapture } from './selection-context'
import type { VoiceInputEvent } from './session-events'
import { getPendingUnsupportedHandoff, getSubmittedUnsupportedHandoff } from './session-selectors'
import type { VoiceInputState } from './session-state'

/** The text of a take on its way into an application, and the entry that will tell how it went. */
export interface ActiveDeliveryHistory {
  readonly sessionId: string | null
  readonly entryId: string
  readonly confirmedOutcome: 'inserted' | 'replaced'
}

export interface VoiceInputHistoryTransitionInput {
  readonly previousState: VoiceInputState
  readonly nextState: VoiceInputState
  readonly event: VoiceInputEvent
  readonly activeDelivery: ActiveDeliveryHistory | null
  readonly app?: string
  readonly bundleId?: string
  /** What the last capture read, for steps whose states no longer hold it. */
  readonly fallbackSelectedText?: string
  /** The text is there, but not yet its turn to be written. */
  readonly isWaiting?: boolean
}

export type EntryMetadata = Pick<VoiceInputHistoryEntry, 'selectedText' | 'selectedTextMethod' | 'app' | 'bundleId'>

/** The transcript that ended the transcribing phase in this step. */
export function getSettledTranscriptText(
  previousState: VoiceInputState,
  nextState: VoiceInputState,
  event: VoiceInputEvent,
): string | null {
  const { session } = previousState
  if (session.kind !== 'transcribing' || nextState.session.kind === 'transcribing') return null
  switch (event.type) {
    case 'TRANSCRIBE_DONE':
    case 'DICTATION_POLISH_COMPLETED':
      return event.text
    case 'SELECTION_CAPTURE_SETTLED':
    case 'TIMER_FIRED':
      return session.phase.kind === 'awaiting_context' ? session.phase.transcript.text : null
    default:
      return null
  }
}

/** The selection of this step: as the state holds it now, as the event brings it, or as it was held before. */
function findReadableCapture({
  previousState,
  nextState,
  event,
}: VoiceInputHistoryTransitionInput): ReadableContextCapture | undefined {
  const delivered = event.type === 'SELECTION_CAPTURE_SETTLED' ? event.outcome : null
  for (const capture of [nextState.contextCapture, delivered, previousState.contextCapture]) {
    if (capture?.status === 'readable') return capture
  }
  return undefined
}

function resolveAuthoritativeSelectedText(input: VoiceInputHistoryTransitionInput): string | undefined {
  return findReadableCapture(input)?.selectedText || input.fallbackSelectedText || undefined
}

export function resolveSelectedTextMethod(input: VoiceInputHistoryTransitionInput): 'ax' | 'copy' | undefined {
  const { previousState, nextState } = input
  return (
    findReadableCapture(input)?.method ??
    getSubmittedUnsupportedHandoff(nextState)?.selectedTextMethod ??
    getSubmittedUnsupportedHandoff(previousState)?.selectedTextMethod ??
    getPendingUnsupportedHandoff(nextState)?.selectedTextMethod ??
    getPendingUnsupportedHandoff(previousState)?.selectedTextMethod
  )
}

export function withMetadata(
  entry: NewVoiceInputHistoryEntry,
  { selectedText, selectedTextMethod, app, bundleId }: EntryMetadata,
): NewVoiceInputHistoryEntry {
  const hasSelection = selectedText !== undefined
  return {
    ...entry,
    ...(hasSelection && { selectedText }),
    ...(hasSelection && selectedTextMethod && { selectedTextMethod }),
    ...(app !== undefined && { app }),
    ...(bundleId !== undefined && { bundleId }),
  }
}

/** The application that had the focus. */
export function focusOf({ app, bundleId }: VoiceInputHistoryTransitionInput): EntryMetadata {
  return { app, bundleId }
}

/** The application and the selection. */
export function contextOf(input: VoiceInputHistoryTransitionInput): EntryMetadata {
  return {
    ...focusOf(input),
    selectedText: resolveAuthoritativeSelectedText(input),
    selectedTextMethod: resolveSelectedTextMethod(input),
  }
}
