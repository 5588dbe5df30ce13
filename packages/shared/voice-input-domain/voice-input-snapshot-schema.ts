import { z } from 'zod'
import type { Immutable } from '../state/immutable'
import { VOICE_INPUT_COMPOSE_TOOL_STAGES } from './compose-request'
import { transcriptionFailureSchema } from './history-entry'
import { VOICE_INPUT_FN_SYSTEM_SUPPRESSION_STATUSES, VOICE_INPUT_TAP_TIERS } from './key-listener-vocabulary'
import { voiceInputResultSchema } from './result-card'
import { popupPlacementSchema } from './selection-context'
import { nativeListenerStatusSchema, VOICE_INPUT_MODES } from './session-events'
import { POPUP_NOTICES, RESULT_REASONS } from './session-state'
import { toastSchema } from './session-toast'
import { SHORTCUT_SLOT_IDS } from './shortcut-chord'
import { voiceInputShortcutSchema } from './shortcut-schema'

/** The look of the capsule. Sizes are page pixels; offsets count from its centre, to the left negative. */
const capsuleVisualSchema = z.object({
  visible: z.boolean(),
  phase: z.enum(['hidden', 'result-card', 'retryable-error', 'recording', 'transcribing', 'thinking']),
  width: z.number(),
  height: z.literal(40),
  outlineTone: z.enum(['none', 'selection-blue', 'ring-iridescent']),
  waveformTone: z.enum(['light', 'blue']),
  brainTone: z.enum(['hidden', 'muted', 'highlight']),
  showCancel: z.boolean(),
  cancelOffsetX: z.number(),
  showWaveform: z.boolean(),
  waveformOffsetX: z.number(),
  showProgress: z.boolean(),
  progressTrackWidth: z.number(),
  progressOffsetX: z.number(),
  brainOffsetX: z.number(),
  statusKind: z.enum(['none', 'retryable-error', 'recording', 'transcribing', 'thinking']),
})
export type CapsuleVisual = Immutable<z.infer<typeof capsuleVisualSchema>>

const hudSchema = z.object({
  /** Counts refused inputs; the capsule shakes once for each. */
  busyFeedbackVersion: z.int().min(0),
  /** Identifies this presentation of the window; the page sends it back with user actions. */
  presentationVersion: z.int().min(0),
  visible: z.boolean(),
  variant: z.enum([
    'idle-pill',
    'recording',
    'recording-extended',
    'ask-recording',
    'transcribing',
    'thinking',
    'retryable-error',
  ]),
  mode: z.enum(VOICE_INPUT_MODES),
  outlineTone: capsuleVisualSchema.shape.outlineTone,
  showBlueOutline: z.boolean(),
  showCancel: z.boolean(),
  brainHighlight: z.boolean(),
  waveformTone: capsuleVisualSchema.shape.waveformTone,
  progress: z.number().nullable(),
  partialText: z.string().nullable(),
  toolStage: z.enum(VOICE_INPUT_COMPOSE_TOOL_STAGES).nullable(),
  durationLimitTranscribing: z.boolean(),
  /** The microphone stays on after the keys were let go, until they are pressed again. */
  handsFree: z.boolean(),
  retryableError: z
    .object({ entryId: z.string(), failure: transcriptionFailureSchema, attemptCount: z.int().positive() })
    .nullable(),
  visual: capsuleVisualSchema,
})

const popupSchema = z.object({
  placement: popupPlacementSchema.nullable(),
  presentationVersion: z.int().min(0),
  visible: z.boolean(),
  result: voiceInputResultSchema.nullable(),
  titleKind: z.enum(['dictation', 'assistant']).nullable(),
  reason: z.enum(RESULT_REASONS).nullable(),
  notice: z.enum(POPUP_NOTICES).nullable(),
  feedback: toastSchema.nullable(),
  // The window manager adds these two.
  placementMode: z.enum(['beside', 'bottom']).optional(),
  revealed: z.boolean().optional(),
})

/** What every page sees of the voice session. */
export const voiceInputSnapshotSchema = z.object({
  runtimeFailure: z.literal('surface-unavailable').nullable(),
  sessionId: z.string().nullable(),
  sessionDisplayId: z.number().nullable(),
  sessionKind: z.enum([
    'idle',
    'preparing_hold',
    'recording_hold',
    'preparing_latched',
    'recording_latched',
    'transcribing',
    'thinking',
    'inserting',
    'submitting',
    'recoverable_result',
    'retryable_error',
    'error',
  ]),
  mode: z.enum(VOICE_INPUT_MODES),
  hud: hudSchema,
  popup: popupSchema,
  toast: toastSchema.nullable(),
  activeSlot: z.enum(SHORTCUT_SLOT_IDS),
  activeShortcut: voiceInputShortcutSchema,
  activationShortcut: voiceInputShortcutSchema,
  unsupportedHandoff: z.object({ shortcutArmed: z.boolean(), submitting: z.boolean() }).nullable(),
  diagnostics: z.object({
    nativeListenerStatus: nativeListenerStatusSchema,
    secureInput: z.boolean(),
    fnSystemSuppression: z.enum(VOICE_INPUT_FN_SYSTEM_SUPPRESSION_STATUSES).optional(),
    tapTier: z.enum(VOICE_INPUT_TAP_TIERS).optional(),
  }),
  audioLevel: z.number().min(0).max(1),
  historyRevision: z.int().min(0),
})
export type VoiceInputSnapshot = Immutable<z.infer<typeof voiceInputSnapshotSchema>>
export type HudVariant = VoiceInputSnapshot['hud']['variant']
