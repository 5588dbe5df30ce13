import { CHAT_SESSION_ID } from './chat-session-id'
import { handleFailureTransition } from './failure-transitions'
import type { VoiceInputResult } from './result-card'
import { SESSION_COMPLETION_CLEANUP_EFFECTS } from './session-effects'
import type { VoiceInputEventOf } from './session-events'
import { resolveActiveShortcut } from './session-selectors'
import type { ThinkingSession, VoiceInputState } from './session-state'
import {
  COMPOSE_NO_OUTPUT_TOAST_MS,
  COMPOSE_UNSUPPORTED_TOAST_MS,
  SERVER_ASKAI_ACCEPTED_TOAST_MS,
  SERVER_ASKAI_UNCONFIRMED_TOAST_MS,
} from './session-timings'
import type { VoiceInputUnsupportedHandoff } from './session-toast'
import {
  allocateSessionIdentity,
  completeToIdleWithToast,
  completeUnattended,
  keepDurationLimit,
  setToast,
  showResultCard,
  toComposeSelectionTooLongTransition,
  toIdleState,
  touch,
  type VoiceInputTransition,
  withState,
} from './shared-transitions'
import { formatUnsupportedHandoffQuery } from './unsupported-handoff-query'

export function handleAiToolStageChanged(
  state: VoiceInputState,
  { atMs, toolStage }: VoiceInputEventOf<'AI_TOOL_STAGE_CHANGED'>,
): VoiceInputTransition {
  if (state.session.kind !== 'thinking') return touch(state, atMs)
  return withState({ ...state, session: { ...state.session, toolStage }, nowMs: atMs })
}

export function handleAiDoneTransition(
  state: VoiceInputState,
  event: VoiceInputEventOf<'AI_DONE'>,
): VoiceInputTransition {
  const { session } = state
  const { atMs, result } = event
  if (session.kind !== 'thinking') return touch(state, atMs)
  switch (result.resultType) {
    case 'no_instruction':
      return completeToIdleWithToast(state, atMs, { kind: 'compose_no_instruction' }, COMPOSE_NO_OUTPUT_TOAST_MS)
    case 'not_found':
      return completeToIdleWithToast(state, atMs, { kind: 'compose_not_found' }, COMPOSE_NO_OUTPUT_TOAST_MS)
    case 'unsupported':
      return offerHandoff(state, session, atMs)
    case 'answer':
      return deliverAnswer(state, session, event)
  }
}

/** The request cannot be carried out here, but the main chat could take it. */
function offerHandoff(state: VoiceInputState, session: ThinkingSession, atMs: number): VoiceInputTransition {
  const { contextCapture } = state
  const selection =
    contextCapture.status === 'readable'
      ? { selectedText: contextCapture.selectedText, selectedTextMethod: contextCapture.method }
      : { selectedText: '' }
  const handoff: VoiceInputUnsupportedHandoff = {
    sessionId: state.sessionId ?? 'unsupported-handoff',
    instruction: session.userQuery,
    slot: state.activeSlot,
    shortcutArmed: false,
    ...selection,
  }
  const toast = { kind: 'compose_unsupported', activationShortcut: resolveActiveShortcut(state), handoff } as const
  // What becomes of the offer belongs to the entry of the question, if it was tried again.
  const { recoveryEntryId } = state
  return withState(
    setToast({ ...toIdleState(state, atMs), recoveryEntryId }, atMs, toast, COMPOSE_UNSUPPORTED_TOAST_MS),
    SESSION_COMPLETION_CLEANUP_EFFECTS,
  )
}

function hasWritableSelection({ contextCapture }: VoiceInputState): boolean {
  return (
    contextCapture.status === 'readable' && contextCapture.selectedText !== '' && contextCapture.targetTokenId !== null
  )
}

function deliverAnswer(
  state: VoiceInputState,
  session: ThinkingSession,
  { atMs, sessionId, result: { body, apply }, truncated }: VoiceInputEventOf<'AI_DONE'>,
): VoiceInputTransition {
  if (body.trim() === '') {
    return handleFailureTransition(state, {
      type: 'AI_FAILED',
      atMs,
      sessionId,
      code: 'ASK_AI_EMPTY',
      message: 'empty_reply',
      composeCategory: 'unavailable',
    })
  }
  if (state.isUnattended) return completeUnattended(state, atMs)
  const isRewrite = session.intent.kind === 'selection'
  const result: VoiceInputResult = isRewrite
    ? { kind: 'rewrite', body, instruction: session.userQuery }
    : { kind: 'assistant', body }
  const canPaste = apply === 'paste' && (!isRewrite || hasWritableSelection(state))
  if (truncated || !canPaste) {
    const reason = isRewrite ? 'not-delivered' : 'answer'
    return showResultCard(state, atMs, result, reason, truncated ? 'truncated_reply' : undefined)
  }
  return withState(
    {
      ...state,
      session: { kind: 'inserting', result, intent: 'assistant', ...keepDurationLimit(session) },
      nowMs: atMs,
    },
    [{ type: 'paste_text', text: body, intent: isRewrite ? 'selection' : 'current-focus' }],
  )
}

export function handleComposeSelectionTooLong(state: VoiceInputState, atMs: number): VoiceInputTransition {
  return state.session.kind === 'thinking' ? toComposeSelectionTooLongTransition(state, atMs) : touch(state, atMs)
}

/** The selection was found but its text cannot be had: the instruction stays with the user, in a card. */
export function handleSelectionTextUnavailable(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { session } = state
  if (session.kind !== 'thinking' || session.intent.kind !== 'selection') return touch(state, atMs)
  const { userQuery } = session
  const result = { kind: 'rewrite', body: userQuery, instruction: userQuery } as const
  return showResultCard(state, atMs, result, 'not-delivered', 'selection_unreadable')
}

export function handleServerAskAiAccepted(
  state: VoiceInputState,
  { atMs, chatSessionId }: VoiceInputEventOf<'SERVER_ASKAI_ACCEPTED'>,
): VoiceInputTransition {
  if (state.session.kind !== 'submitting') return touch(state, atMs)
  const canOpen = chatSessionId !== undefined && CHAT_SESSION_ID.test(chatSessionId)
  const toast = {
    kind: 'server_askai_submitted',
    action: { kind: 'open_main_chat', ...(canOpen && { sessionId: chatSessionId }) },
  } as const
  return completeToIdleWithToast(state, atMs, toast, SERVER_ASKAI_ACCEPTED_TOAST_MS)
}

export function handleServerAskAiUnconfirmed(
  state: VoiceInputState,
  { atMs, code }: VoiceInputEventOf<'SERVER_ASKAI_UNCONFIRMED'>,
): VoiceInputTransition {
  if (state.session.kind !== 'submitting') return touch(state, atMs)
  const toast = {
    kind: 'server_askai_unconfirmed',
    ...(code && { code }),
    action: { kind: 'open_main_chat' },
  } as const
  return completeToIdleWithToast(state, atMs, toast, SERVER_ASKAI_UNCONFIRMED_TOAST_MS)
}

type HandoffEvent = VoiceInputEventOf<
  | 'UNSUPPORTED_HANDOFF_SHORTCUT_DOWN'
  | 'UNSUPPORTED_HANDOFF_SHORTCUT_DISARMED'
  | 'UNSUPPORTED_HANDOFF_SHORTCUT_UP'
  | 'UNSUPPORTED_HANDOFF_CONFIRMED'
>

/** Arms or disarms the offer being shown; its toast keeps its id and deadline. */
export function armHandoff(state: VoiceInputState, shortcutArmed: boolean): VoiceInputState {
  const { toast } = state
  if (toast?.kind !== 'compose_unsupported') return state
  return { ...state, toast: { ...toast, handoff: { ...toast.handoff, shortcutArmed } } }
}

export function handleUnsupportedHandoffEvent(state: VoiceInputState, event: HandoffEvent): VoiceInputTransition {
  const { toast } = state
  const { atMs } = event
  if (toast?.kind !== 'compose_unsupported') return touch(state, atMs)
  switch (event.type) {
    case 'UNSUPPORTED_HANDOFF_SHORTCUT_DOWN':
      return touch(armHandoff(state, true), atMs)
    case 'UNSUPPORTED_HANDOFF_SHORTCUT_DISARMED':
      return touch(armHandoff(state, false), atMs)
    case 'UNSUPPORTED_HANDOFF_SHORTCUT_UP':
      return touch({ ...state, toast: null }, atMs)
    case 'UNSUPPORTED_HANDOFF_CONFIRMED':
      return confirmHandoff(state, toast.handoff, event)
  }
}

function confirmHandoff(
  state: VoiceInputState,
  { shortcutArmed: _, ...handoff }: VoiceInputUnsupportedHandoff,
  { atMs, sessionId }: HandoffEvent,
): VoiceInputTransition {
  const isMeant = sessionId === undefined || sessionId === handoff.sessionId
  if (state.session.kind !== 'idle' || !isMeant) return touch(state, atMs)
  const query = formatUnsupportedHandoffQuery(handoff.instruction, handoff.selectedText)
  if (query === '') return touch({ ...state, toast: null }, atMs)
  return withState(
    {
      ...state,
      ...allocateSessionIdentity(state),
      activeSlot: handoff.slot,
      session: { kind: 'submitting', query, source: 'desktop_handoff', handoff },
      toast: null,
      nowMs: atMs,
    },
    [{ type: 'submit_server_askai', query, source: 'desktop_handoff' }],
  )
}
