import { z } from 'zod'
import type { Immutable } from '../state/immutable'
import {
  COMPOSE_APPLY_TARGETS,
  COMPOSE_RESULT_TYPES,
  VOICE_INPUT_COMPOSE_ERROR_CATEGORIES,
  VOICE_INPUT_COMPOSE_TOOL_STAGES,
} from './compose-request'
import { DICTATION_POST_PROCESS_LEVELS } from './dictation-polish-level'
import { transcriptionFailureSchema } from './history-entry'
import {
  isVoiceInputActivationTimestamp,
  VOICE_INPUT_FN_SYSTEM_SUPPRESSION_STATUSES,
  VOICE_INPUT_SHORTCUT_CANCEL_REASONS,
  VOICE_INPUT_TAP_TIERS,
  type VoiceInputActivationTimestamp,
} from './key-listener-vocabulary'
import { captureOutcomeSchema, popupPlacementSchema, voiceInputIdSchema } from './selection-context'
import { SHORTCUT_SLOT_IDS } from './shortcut-chord'
import { voiceInputShortcutSchema } from './shortcut-schema'
import { TEXT_DELIVERY_REASONS } from './text-delivery'

const VOICE_INPUT_TIMER_IDS = ['recording-threshold', 'context-capture-wait', 'overdue-answer'] as const
export type VoiceInputTimerId = (typeof VOICE_INPUT_TIMER_IDS)[number]

const RING_PURPOSES = ['dictation', 'serverAskAi'] as const
export type VoiceInputRingPurpose = (typeof RING_PURPOSES)[number]

export const VOICE_INPUT_MODES = ['dictation', 'askAi'] as const
export type VoiceInputMode = (typeof VOICE_INPUT_MODES)[number]

const postProcessLevelSchema = z.literal(DICTATION_POST_PROCESS_LEVELS)
const activationTimestampSchema = z.custom<VoiceInputActivationTimestamp>(isVoiceInputActivationTimestamp)

const composeResultSchema = z.object({
  body: z.string(),
  resultType: z.enum(COMPOSE_RESULT_TYPES),
  apply: z.enum(COMPOSE_APPLY_TARGETS),
  runId: z.string().optional(),
})

export const nativeListenerStatusSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.enum(['idle', 'starting', 'ready']) }),
  z.object({ kind: z.enum(['missing_binary', 'permission_error', 'error', 'taken']), message: z.string() }),
])
export type NativeListenerStatus = Immutable<z.infer<typeof nativeListenerStatusSchema>>

const textDeliveryOutcomeSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.enum(['confirmed', 'attempted', 'cancelled']) }),
  z.object({ kind: z.enum(['not-delivered', 'unknown']), reason: z.enum(TEXT_DELIVERY_REASONS) }),
])
export type TextDeliveryOutcome = Immutable<z.infer<typeof textDeliveryOutcomeSchema>>

const failurePayload = {
  code: z.string(),
  message: z.string(),
  businessCode: z.number().nullable().optional(),
  failureKind: z.enum(['network', 'generic']).optional(),
  composeCategory: z.enum(VOICE_INPUT_COMPOSE_ERROR_CATEGORIES).optional(),
  /** The history entry that keeps the take's audio, so that the user can try again. */
  retryableEntry: z.object({ entryId: voiceInputIdSchema, failure: transcriptionFailureSchema }).optional(),
}

function event<const Type extends string, Payload extends z.ZodRawShape>(type: Type, payload: Payload) {
  return z.object({ type: z.literal(type), atMs: z.number(), sessionId: z.string().optional(), ...payload })
}

function plainEvents<const Types extends readonly [string, ...string[]]>(types: Types) {
  return z.object({ type: z.enum(types), atMs: z.number(), sessionId: z.string().optional() })
}

/** Everything that can happen to a voice session: keys, ring, clicks, timers, and the answers of its workers. */
export const voiceInputEventSchema = z.discriminatedUnion('type', [
  // Keys, ring and controls
  plainEvents([
    'FN_UP',
    'RECORDING_TOGGLE_REQUESTED',
    'RING_LONG_PRESS_CONFIRMED',
    'ESCAPE_PRESSED',
    'HUD_CANCEL_CLICKED',
    'HUD_RETRY_CLICKED',
    'HUD_ERROR_CLOSE_CLICKED',
    'CANCEL_REQUESTED',
    'RESET_REQUESTED',
    'SYSTEM_DEACTIVATING',
    'APP_QUITTING',
    'RECORDING_LATCH_THRESHOLD_ELAPSED',
    'RECORDING_DURATION_LIMIT_REACHED',
    /** The microphone or ring is gone; what it recorded until then is there. */
    'RECORDING_INTERRUPTED',
    /** The screen was locked, or the computer goes to sleep. */
    'USER_LEFT',
    'CAPTURE_READY',
    'MICROPHONE_BLOCKED',
    'INPUT_REJECTED',
  ]),
  event('FN_DOWN', {
    slot: z.enum(SHORTCUT_SLOT_IDS).optional(),
    entry: z.literal('assistant').optional(),
    activationTimestamp: activationTimestampSchema.optional(),
  }),
  event('SHORTCUT_CANCELLED', { reason: z.enum(VOICE_INPUT_SHORTCUT_CANCEL_REASONS).optional() }),
  event('SPACE_TOGGLE_REQUESTED', {
    activationTimestamp: activationTimestampSchema.optional(),
    /** Space belonged to the chord that started the take. */
    initialChord: z.boolean().optional(),
  }),
  event('RING_RECORDING_REQUESTED', { purpose: z.enum(RING_PURPOSES).optional() }),
  /** The user pressed a connected ring that voice input does not listen to. `ringInUse` is the name of the other. */
  event('OTHER_RING_PRESSED', { ringInUse: z.string() }),
  event('MODE_UPDATED', { mode: z.enum(VOICE_INPUT_MODES) }),
  event('TIMER_FIRED', { timerId: z.enum(VOICE_INPUT_TIMER_IDS) }),
  /** Not a sound came from the microphone, or there is none. */
  event('MICROPHONE_UNHEARD', { microphone: z.string().nullable(), isMissing: z.boolean() }),
  event('RECORDING_DURATION_WARNING', { remainingSeconds: z.number().positive() }),

  // Transcription and the AI
  plainEvents([
    'RECORDING_STARTED',
    'RECORDING_STOPPED',
    'TRANSCRIBE_STARTED',
    'AI_THINKING_STARTED',
    'COMPOSE_SELECTION_TOO_LONG',
    'SELECTION_TEXT_UNAVAILABLE',
  ]),
  event('PARTIAL_TRANSCRIPT', { text: z.string() }),
  event('TRANSCRIBE_DONE', {
    text: z.string(),
    selectedTextLength: z.number().optional(),
    appliedPostProcessLevel: postProcessLevelSchema.optional(),
    /** The recorder itself judged the take silent. */
    localSilence: z.boolean().optional(),
  }),
  event('DICTATION_POLISH_COMPLETED', { text: z.string() }),
  event('AI_TOOL_STAGE_CHANGED', { toolStage: z.enum(VOICE_INPUT_COMPOSE_TOOL_STAGES) }),
  event('AI_DONE', { result: composeResultSchema, truncated: z.boolean().optional() }),
  event('SERVER_ASKAI_ACCEPTED', { chatSessionId: z.string().optional() }),
  event('SERVER_ASKAI_UNCONFIRMED', { code: z.string().optional(), query: z.string().optional() }),
  event('WORKFLOW_FAILED', failurePayload),
  event('TRANSCRIPTION_FAILED', failurePayload),
  event('AI_FAILED', failurePayload),

  // Selection, delivery, result card, toasts and settings
  plainEvents([
    'POPUP_DISMISSED',
    'COPY_CLICKED',
    'COPY_SUCCEEDED',
    'COPY_FAILED',
    'CLIPBOARD_CLEANUP_FAILED',
    'TOAST_DISMISSED',
    'UNSUPPORTED_HANDOFF_SHORTCUT_DOWN',
    'UNSUPPORTED_HANDOFF_SHORTCUT_DISARMED',
    'UNSUPPORTED_HANDOFF_SHORTCUT_UP',
    'UNSUPPORTED_HANDOFF_CONFIRMED',
  ]),
  event('SELECTION_CAPTURE_SETTLED', {
    requestId: z.string(),
    outcome: captureOutcomeSchema,
    transportFailure: z.literal(true).optional(),
  }),
  event('SELECTION_OBSERVATION_RETIRED', { observationId: z.string() }),
  event('TEXT_DELIVERY_FINISHED', { text: z.string(), result: textDeliveryOutcomeSchema }),
  event('POPUP_PLACEMENT_RESOLVED', { placement: popupPlacementSchema }),
  event('HISTORY_PERSISTENCE_FAILED', { operation: z.enum(['read', 'write']) }),
  event('TOAST_TIMEOUT_ELAPSED', { toastId: z.int().positive() }),
  event('SETTINGS_UPDATED', {
    assistantEnabled: z.boolean(),
    selectionAutoTriggerEnabled: z.boolean(),
    dictationPostProcessLevel: postProcessLevelSchema,
    askEntryPointsEnabled: z.boolean().optional(),
    compatibleSelectionRead: z.boolean().optional(),
    dictationShortcut: voiceInputShortcutSchema.optional(),
    activationShortcut: voiceInputShortcutSchema.optional(),
    assistantShortcut: voiceInputShortcutSchema.nullable().optional(),
  }),
  event('NATIVE_LISTENER_STATUS_CHANGED', {
    status: nativeListenerStatusSchema,
    secureInput: z.boolean().optional(),
    fnSystemSuppression: z.enum(VOICE_INPUT_FN_SYSTEM_SUPPRESSION_STATUSES).optional(),
    tapTier: z.enum(VOICE_INPUT_TAP_TIERS).nullable().optional(),
  }),
])

/** Gives each type a member of its own, so that a check of the type narrows the event. */
type SplitByType<Event> = Event extends { readonly type: infer Type }
  ? Type extends unknown
    ? { [Key in keyof Event]: Key extends 'type' ? Type : Event[Key] }
    : never
  : never

export type VoiceInputEvent = SplitByType<Immutable<z.infer<typeof voiceInputEventSchema>>>
export type VoiceInputEventType = VoiceInputEvent['type']
export type VoiceInputEventOf<Type extends VoiceInputEventType> = Extract<VoiceInputEvent, { type: Type }>
export type VoiceInputFailureEvent = VoiceInputEventOf<'WORKFLOW_FAILED' | 'TRANSCRIPTION_FAILED' | 'AI_FAILED'>
export type VoiceInputTranscript = VoiceInputEventOf<'TRANSCRIBE_DONE'>
