import { z } from 'zod'
import type { Immutable } from '../state/immutable'
import { CHAT_SESSION_ID } from '../voice-input-domain/chat-session-id'
import { voiceInputPresentationCommandSchema } from '../voice-input-domain/presentation-command'
import { voiceInputIdSchema } from '../voice-input-domain/selection-context'
import {
  VOICE_INPUT_MODES,
  type VoiceInputEvent,
  type VoiceInputEventType,
  voiceInputEventSchema,
} from '../voice-input-domain/session-events'

const MAX_COPY_TEXT_LENGTH = 1_000_000

/** The overlay presentation that a command refers to; a command for an ended one is ignored. */
export const presentationVersionSchema = z.int().positive()

const sizedRectangleSchema = z.object({
  x: z.number(),
  y: z.number(),
  width: z.number().positive(),
  height: z.number().positive(),
})

/** The page's window as it was when something was measured, in CSS pixels. */
const viewportSchema = z.object({
  width: z.number().positive(),
  height: z.number().positive(),
  devicePixelRatio: z.number().positive(),
})
export type OverlayViewport = Immutable<z.infer<typeof viewportSchema>>

/** Where the capsule page has something to click, in CSS pixels from the window's corner. */
const hudHitRegionsSchema = z.object({
  cancel: sizedRectangleSchema.nullable(),
  toast: sizedRectangleSchema.nullable(),
  retry: sizedRectangleSchema.nullable().optional(),
})
export type HudHitRegions = Immutable<z.infer<typeof hudHitRegionsSchema>>

// Events that only the session's own workers may dispatch.
const INTERNAL_EVENTS: readonly VoiceInputEventType[] = [
  'DICTATION_POLISH_COMPLETED',
  'SELECTION_OBSERVATION_RETIRED',
  'POPUP_PLACEMENT_RESOLVED',
  'UNSUPPORTED_HANDOFF_SHORTCUT_DISARMED',
]
const injectedEventSchema = z.custom<VoiceInputEvent>((value) => {
  const event = voiceInputEventSchema.safeParse(value).data
  return event !== undefined && !INTERNAL_EVENTS.includes(event.type)
})

/** What a page may ask of voice input without waiting for more than "done". */
export const voiceInputCommandSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('reset') }),
  z.object({ type: z.literal('retry_hotkey_listener') }),
  z.object({ type: z.literal('set_mode'), mode: z.enum(VOICE_INPUT_MODES) }),
  z.object({ type: z.literal('set_guide_raw_dictation'), active: z.boolean() }),
  z.object({ type: z.literal('copy_text'), text: z.string().max(MAX_COPY_TEXT_LENGTH) }),
  // A page's own socket may hear of a polished text that the core waits for.
  z.object({
    type: z.literal('sentence_polish_status'),
    sessionId: voiceInputIdSchema,
    status: z.literal([3, -1]).optional(),
    polishedText: z.string().optional(),
  }),

  // Both overlays
  voiceInputPresentationCommandSchema,

  // The capsule and its toasts
  z.object({
    type: z.literal('set_hud_hit_regions'),
    regions: hudHitRegionsSchema,
    version: presentationVersionSchema,
    viewport: viewportSchema,
  }),
  z.object({ type: z.literal('set_hud_interactive'), interactive: z.boolean(), version: presentationVersionSchema }),
  z.object({ type: z.literal('hover_toast'), hovering: z.boolean(), version: presentationVersionSchema }),
  z.object({
    type: z.enum(['hud_cancel_click', 'hud_retry_click', 'hud_error_close_click', 'dismiss_toast']),
    version: presentationVersionSchema,
  }),
  z.object({
    type: z.literal('confirm_unsupported_handoff'),
    version: presentationVersionSchema,
    sessionId: voiceInputIdSchema.optional(),
  }),
  z.object({
    type: z.literal('open_main_chat'),
    version: presentationVersionSchema,
    sessionId: z.string().regex(CHAT_SESSION_ID).optional(),
  }),

  // The result card
  z.object({
    type: z.literal('set_popup_card_bounds'),
    bounds: sizedRectangleSchema.nullable(),
    version: presentationVersionSchema,
    viewport: viewportSchema,
  }),
  z.object({ type: z.literal('hover_result'), hovering: z.boolean(), version: presentationVersionSchema }),
  z.object({ type: z.literal('set_popup_interaction'), active: z.boolean(), version: presentationVersionSchema }),
  z.object({
    type: z.literal('dismiss_result'),
    reason: z.enum(['close', 'escape']),
    version: presentationVersionSchema,
  }),

  // Accepted only by development builds
  z.object({ type: z.literal('simulate_ai_result') }),
  z.object({ type: z.literal('dispatch_input'), input: z.enum(['fn_down', 'fn_up', 'space_toggle']) }),
  z.object({ type: z.literal('simulate_transcribe_done'), text: z.string().optional() }),
  z.object({ type: z.literal('inject_event'), event: injectedEventSchema }),
])
export type VoiceInputIpcCommand = Immutable<z.infer<typeof voiceInputCommandSchema>>
