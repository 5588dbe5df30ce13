import { z } from 'zod'
import { type RingCommandResult, ringCommandSchema } from '../ring-domain/ring-command'
import type { RingFleetSnapshot } from '../ring-domain/ring-snapshot'
import type { VoiceInputHistoryEntry, VoiceInputHistoryTranscriptionFailure } from '../voice-input-domain/history-entry'
import type {
  VoiceInputFnSystemSuppressionStatus,
  VoiceInputShortcutCaptureCancelReason,
  VoiceInputShortcutProbeConflictReason,
  VoiceInputTapTier,
} from '../voice-input-domain/key-listener-vocabulary'
import { voiceInputIdSchema } from '../voice-input-domain/selection-context'
import type { NativeListenerStatus } from '../voice-input-domain/session-events'
import { VOICE_INPUT_SETTING_FIELDS } from '../voice-input-domain/settings-fields'
import {
  SHORTCUT_SLOT_IDS,
  type ShortcutKey,
  type ShortcutSlotId,
  type ShortcutSpecRejectionReason,
  type VoiceInputActivationShortcut,
} from '../voice-input-domain/shortcut-chord'
import type { VoiceInputSettingsSnapshot } from '../voice-input-domain/voice-input-settings'
import type { VoiceInputSnapshot } from '../voice-input-domain/voice-input-snapshot-schema'
import { platformChannels } from './channels'
import { refusing, request } from './contract'
import { presentationVersionSchema, type VoiceInputIpcCommand, voiceInputCommandSchema } from './voice-input-command'

/** Code of every failure of this group that has none of its own. */
export const VOICE_INPUT_ERROR = 'VOICE_INPUT_ERROR'
/** Code and message of a shortcut capture or probe that failed for a reason the user cannot fix. */
export const CAPTURE_FAILED = 'capture_failed'

const keyListSchema = z.object({ keys: z.array(z.string()) })
/** A key without a value is a bug in the page, not a request to leave the setting unchanged. */
function exactPartial<Shape extends z.ZodRawShape>(shape: Shape) {
  const fields = Object.entries(shape).map(([name, field]) => [name, z.exactOptional(field)])
  return Object.fromEntries(fields) as { [Name in keyof Shape]: z.ZodExactOptional<Shape[Name]> }
}

const settingsPatchSchema = z.strictObject({
  ...exactPartial(VOICE_INPUT_SETTING_FIELDS),
  dictationShortcut: keyListSchema.exactOptional(),
  activationShortcut: keyListSchema.exactOptional(),
  /** Null takes the assistant's chord away. */
  assistantShortcut: keyListSchema.nullable().exactOptional(),
})
export type VoiceInputSettingsPatch = z.infer<typeof settingsPatchSchema>

const captureOptionsSchema = z.strictObject({ allowSlotConflict: z.boolean().optional() })

const historyIdSchema = refusing(voiceInputIdSchema, 'Invalid history id')

/** How the voice keyboard and its helpers are doing, for the settings and the diagnostics report. */
export interface VoiceInputDiagnostics {
  readonly runtimeFailure: 'surface-unavailable' | null
  readonly supportStatus: 'supported' | 'unsupported_platform'
  readonly nativeListenerStatus: NativeListenerStatus
  readonly secureInput: boolean
  readonly fnSystemSuppression: VoiceInputFnSystemSuppressionStatus
  readonly helperBinaryPath: string | null
  readonly nativeListenerRunning: boolean
  readonly providerReadiness: { readonly stt: 'configured' | 'missing_credentials' | 'unavailable' }
  readonly tapTier?: VoiceInputTapTier
}

export type HistoryPersistenceState =
  { readonly state: 'saved' | 'pending' } | { readonly state: 'failed'; readonly operation: 'read' | 'write' }

/** Newest first. An entry that is not persisted yet would be lost with the application. */
export interface VoiceInputHistorySnapshot {
  readonly entries: readonly (VoiceInputHistoryEntry & { readonly persisted: boolean })[]
  readonly revision: number
  readonly persistence: HistoryPersistenceState
}

/** The audio of a take that failed. */
export interface VoiceInputHistoryAudio {
  readonly bytes: Uint8Array
  readonly mimeType: string
}

export type HistoryRetryResult =
  | { readonly status: 'succeeded'; readonly entry: VoiceInputHistoryEntry }
  | { readonly status: 'already_retrying' | 'audio_unavailable' }
  /** No speech was recognised; the entry and its audio stay. */
  | { readonly status: 'empty'; readonly entryId: string }
  | { readonly status: 'failed'; readonly failure: VoiceInputHistoryTranscriptionFailure }

/** Events for the page that captures a chord. */
export type ShortcutCaptureEvent = { readonly captureId: string; readonly slot: ShortcutSlotId } & (
  | { readonly type: 'capture_preview'; readonly keys: readonly ShortcutKey[] }
  | { readonly type: 'capture_rejected'; readonly reason: ShortcutSpecRejectionReason }
  | { readonly type: 'capture_completed'; readonly shortcut: VoiceInputActivationShortcut }
  | { readonly type: 'capture_cancelled'; readonly reason: VoiceInputShortcutCaptureCancelReason }
)

/** Events for the page that tests the chord. */
export type ShortcutProbeEvent = { readonly probeId: string } & (
  | { readonly type: 'probe_down' | 'probe_up' }
  | { readonly type: 'probe_conflict'; readonly reason: VoiceInputShortcutProbeConflictReason }
  | { readonly type: 'probe_stopped'; readonly reason: 'stopped' | 'interrupted' | 'window_blur' }
)

export const voiceInputRequests = {
  [platformChannels.voiceInput.command]: request({
    args: [refusing<VoiceInputIpcCommand>(voiceInputCommandSchema, 'Invalid voice input command')],
    reply: z.void(),
  }),
  [platformChannels.voiceInput.getDiagnostics]: request({ args: [], reply: z.custom<VoiceInputDiagnostics>() }),
  /** Copies the text of the card that the page shows, named by its presentation version. */
  [platformChannels.voiceInput.copyResult]: request({
    args: [refusing(presentationVersionSchema, 'Invalid result presentation')],
    reply: z.void(),
  }),
  [platformChannels.voiceInput.getSettings]: request({ args: [], reply: z.custom<VoiceInputSettingsSnapshot>() }),
  [platformChannels.voiceInput.updateSettings]: request({
    args: [refusing(settingsPatchSchema, 'Invalid voice input settings')],
    reply: z.custom<VoiceInputSettingsSnapshot>(),
  }),
  /** Resolves with the next chord that the user presses; "dictation" is the slot when none is given. */
  [platformChannels.voiceInput.captureActivationShortcut]: request({
    args: [
      refusing(z.enum(SHORTCUT_SLOT_IDS), CAPTURE_FAILED).optional(),
      refusing(captureOptionsSchema, CAPTURE_FAILED).optional(),
    ],
    reply: z.custom<VoiceInputActivationShortcut>(),
  }),
  [platformChannels.voiceInput.cancelActivationShortcutCapture]: request({ args: [], reply: z.void() }),
  [platformChannels.voiceInput.startShortcutProbe]: request({ args: [], reply: z.object({ probeId: z.string() }) }),
  [platformChannels.voiceInput.stopShortcutProbe]: request({ args: [], reply: z.void() }),
  [platformChannels.voiceInput.getHistory]: request({ args: [], reply: z.custom<VoiceInputHistorySnapshot>() }),
  [platformChannels.voiceInput.getHistoryAudio]: request({
    args: [historyIdSchema],
    reply: z.custom<VoiceInputHistoryAudio | null>(),
  }),
  [platformChannels.voiceInput.retryHistoryEntry]: request({
    args: [historyIdSchema],
    reply: z.custom<HistoryRetryResult>(),
  }),
  [platformChannels.voiceInput.deleteHistory]: request({ args: [historyIdSchema], reply: z.void() }),
  [platformChannels.voiceInput.clearHistory]: request({ args: [], reply: z.void() }),
  [platformChannels.voiceInput.getRingSnapshot]: request({ args: [], reply: z.custom<RingFleetSnapshot>() }),
}

export const voiceInputBareRequests = {
  [platformChannels.voiceInput.executeRingCommand]: request({
    args: [ringCommandSchema],
    reply: z.custom<RingCommandResult>(),
  }),
}

export interface VoiceInputPushes {
  /** After every change of the session, and up to every 30 ms for the audio level alone. */
  [platformChannels.voiceInput.snapshot]: VoiceInputSnapshot
  [platformChannels.voiceInput.settingsChanged]: VoiceInputSettingsSnapshot
  [platformChannels.voiceInput.ringSnapshot]: RingFleetSnapshot
  [platformChannels.voiceInput.shortcutCaptureEvent]: ShortcutCaptureEvent
  [platformChannels.voiceInput.shortcutProbeEvent]: ShortcutProbeEvent
}
