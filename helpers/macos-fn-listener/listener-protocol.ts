/*
 * Defines the messages between the key listener and the program that controls it. Incoming
 * commands are schemas, checked when they are read, and the command and policy types are derived
 * from them. Outgoing events are plain types, since the listener builds them itself. An applied
 * policy sets the chords and one overlay, which decides what those chords mean; the identifier or
 * epoch in an overlay returns in the events it leads to, so that an event can be matched to its
 * policy.
 */
import { z } from 'zod'
import type {
  VoiceInputFnSystemSuppressionStatus,
  VoiceInputTapTier,
} from '#shared/voice-input-domain/key-listener-vocabulary'
import {
  SHORTCUT_KEYS,
  SHORTCUT_SLOT_IDS,
  type ShortcutKey,
  type ShortcutSlotId,
  type ShortcutSpecRejectionReason,
} from '#shared/voice-input-domain/shortcut-chord'

/**
 * Checks the names of the keys only: an empty list or a repeated key passes. Order has no meaning,
 * as chords are compared with the set of held keys.
 */
const chordSchema = z.array(z.enum(SHORTCUT_KEYS))

const overlaySchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('disabled') }),
  z.object({ kind: z.literal('none') }),
  z.object({ kind: z.literal('latched'), sessionEpoch: z.int() }),
  z.object({ kind: z.literal('handoff'), handoffEpoch: z.int() }),
  z.object({
    kind: z.literal('capture'),
    captureId: z.string(),
    slot: z.enum(SHORTCUT_SLOT_IDS),
    timeoutMs: z.number(),
    allowSlotConflict: z.boolean().optional(),
  }),
  z.object({ kind: z.literal('probe'), probeId: z.string() }),
])

/**
 * A policy is complete and replaces the previous one; nothing is merged. A null `assistant` means
 * that this slot has no chord.
 */
const policySchema = z.object({
  slots: z.object({ dictation: chordSchema, assistant: chordSchema.nullable() }),
  overlay: overlaySchema,
})

/**
 * `apply_policy` carries the policy's fields at its top level, so the parsed command can itself be
 * passed on as a `ListenerPolicy`.
 */
export const commandSchema = z.discriminatedUnion('type', [
  policySchema.extend({ type: z.literal('apply_policy') }),
  z.object({ type: z.literal('query_status') }),
  z.object({ type: z.literal('shutdown') }),
])

export type ListenerCommand = z.infer<typeof commandSchema>
/** Which chords to listen for, and what each currently means. */
export type ListenerPolicy = z.infer<typeof policySchema>
export type CaptureOverlay = Extract<ListenerPolicy['overlay'], { kind: 'capture' }>

/** The time of a press, and the program that was active. */
export interface PressOrigin {
  /**
   * The X server's milliseconds as text, such as "81500". They cannot be compared with the `ts` of
   * an event, which is wall-clock time.
   */
  readonly activationTimestamp: string
  readonly appName?: string
  readonly bundleId?: string
}

/**
 * The default `unknown` adds nothing to an intersection, so an event without further fields needs
 * no second argument.
 */
type SlotEvent<Type extends string, Fields = unknown> = { type: Type; slot: ShortcutSlotId } & Fields
type CaptureEvent<Type extends string, Fields = unknown> = SlotEvent<Type, { captureId: string } & Fields>

/**
 * `family` and `type` together tell the events apart. In a capture, previews and rejections leave
 * it running, while `capture_completed` and `capture_cancelled` end it.
 */
export type ListenerEvent =
  | ({ family: 'gesture' } & (
      | SlotEvent<'shortcut_down', { initialMode: ShortcutSlotId } & PressOrigin>
      | SlotEvent<'shortcut_up'>
      | SlotEvent<'shortcut_cancelled', { reason: 'chord_disambiguated' }>
      | SlotEvent<'mode_toggle', { activationTimestamp: string; initialChord: boolean }>
      | SlotEvent<'latched_finish', { sessionEpoch: number } & PressOrigin>
      | { type: 'escape_pressed'; sessionEpoch: number }
    ))
  | ({ family: 'handoff' } & SlotEvent<'handoff_confirm', { handoffEpoch: number } & PressOrigin>)
  | ({ family: 'capture' } & (
      | CaptureEvent<'capture_preview', { keys: ShortcutKey[] }>
      | CaptureEvent<'capture_completed', { keys: readonly ShortcutKey[] }>
      | CaptureEvent<'capture_rejected', { reason: ShortcutSpecRejectionReason }>
      | CaptureEvent<'capture_cancelled', { reason: 'escape' | 'timeout' }>
    ))
  | { family: 'probe'; type: 'probe_down' | 'probe_up'; probeId: string }
  | {
      family: 'health'
      type: 'status'
      state: 'starting' | 'ready'
      reason?: 'query'
      secureInput: boolean
      fnSystemSuppression: VoiceInputFnSystemSuppressionStatus
      tapTier: VoiceInputTapTier
    }
  | { family: 'health'; type: 'permission_error'; kind: 'accessibility' | 'event_tap' }
