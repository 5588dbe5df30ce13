import { z } from 'zod'
import type { Immutable } from '../state/immutable'

export const voiceInputIdSchema = z.string().regex(/\S/)

/** Lets the text helper find the selection on screen again, to place the result card beside it. */
const selectionObservationSchema = z.object({ id: voiceInputIdSchema })
export type VoiceInputSelectionObservation = Immutable<z.infer<typeof selectionObservationSchema>>

const readableSelection = {
  status: z.literal('readable'),
  selectedText: z.string(),
  observation: selectionObservationSchema.optional(),
}

/** What came of reading the selection. Only a capture with a target token can be written over. */
export const captureOutcomeSchema = z.union([
  z.object({ status: z.enum(['none', 'unobserved']) }),
  z.object({
    ...readableSelection,
    targetKind: z.literal('verified_range'),
    method: z.literal('ax'),
    targetTokenId: voiceInputIdSchema,
  }),
  z.object({
    ...readableSelection,
    targetKind: z.literal('compatible_selection'),
    method: z.literal('copy'),
    targetTokenId: voiceInputIdSchema,
  }),
  z.object({
    ...readableSelection,
    targetKind: z.literal('read_only'),
    method: z.enum(['ax', 'copy']),
    targetTokenId: z.null(),
  }),
  z.object({ status: z.enum(['unreadable', 'unknown']), reason: z.string() }),
])
export type VoiceInputCaptureOutcome = Immutable<z.infer<typeof captureOutcomeSchema>>
export type ReadableContextCapture = Extract<VoiceInputCaptureOutcome, { status: 'readable' }>

export type VoiceInputCaptureIntent = 'auto' | 'explicit_assistant'

export interface PendingContextCapture {
  readonly status: 'pending'
  readonly requestId: string
  readonly phase: 'recording' | 'post_stop'
  readonly intent: VoiceInputCaptureIntent
  /** The capture before this one of the same take could not tell what is selected. */
  readonly priorSelectionRisk?: true
}

export type VoiceInputContextCapture = { readonly status: 'idle' } | PendingContextCapture | VoiceInputCaptureOutcome

const screenRectSchema = z.object({ x: z.number(), y: z.number(), width: z.number(), height: z.number() })
export type ScreenRect = Immutable<z.infer<typeof screenRectSchema>>

const selectionAnchorSchema = z.object({ quality: z.enum(['range', 'gesture']), rect: screenRectSchema })
export type SelectionAnchor = Immutable<z.infer<typeof selectionAnchorSchema>>

/** Where the result card belongs: beside the anchor, or at the bottom of the screen without one. */
export const popupPlacementSchema = z.discriminatedUnion('status', [
  z.object({ status: z.literal('pending') }),
  z.object({
    status: z.literal('ready'),
    anchor: selectionAnchorSchema.nullable(),
    sourceRect: screenRectSchema.nullable(),
  }),
])
export type VoiceInputPopupPlacement = Immutable<z.infer<typeof popupPlacementSchema>>
