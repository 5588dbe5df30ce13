import { z } from 'zod'

export const VOICE_INPUT_HISTORY_RETENTION_MS = 7 * 24 * 60 * 60 * 1000
/** The largest recording of one failed take that is kept for a retry. */
export const MAX_SINGLE_FAILED_AUDIO_BYTES = 32 * 1024 * 1024

export const VOICE_INPUT_HISTORY_TRIGGERS = ['selection_auto', 'query_toggle', 'hud_chip'] as const
export type VoiceInputHistoryTrigger = (typeof VOICE_INPUT_HISTORY_TRIGGERS)[number]

export const VOICE_INPUT_HISTORY_ENTRY_KINDS = [
  'dictation',
  'selection_rewrite',
  'desktop_assistant',
  'ring_ask',
  'unsupported_handoff',
] as const
export type VoiceInputHistoryEntryKind = (typeof VOICE_INPUT_HISTORY_ENTRY_KINDS)[number]

export const VOICE_INPUT_HISTORY_OUTCOMES = [
  'inserted',
  'replaced',
  'attempted',
  'recovered',
  'not_delivered',
  'delivery_unknown',
  'selection_read_failed',
  'transcription_failed',
  'generation_failed',
  'instruction_too_long',
  'text_too_long',
  'submission_failed',
  'submission_unknown',
] as const
export type VoiceInputHistoryOutcome = (typeof VOICE_INPUT_HISTORY_OUTCOMES)[number]

/** Level 3 is no longer offered, but entries written with it are still read. */
export const VOICE_INPUT_HISTORY_DICTATION_LEVELS = [0, 1, 2, 3] as const
export const VOICE_INPUT_AUDIO_ASSET_FORMATS = ['wav', 'm4a'] as const
export const VOICE_INPUT_TRANSCRIPTION_FAILURE_REASONS = ['network', 'timeout', 'auth', 'credits', 'generic'] as const

/** The id is also the name of the file that holds the audio. */
const audioAssetIdSchema = z.string().regex(/^[A-Za-z0-9_-]{1,128}$/)

const historyAudioAssetSchema = z.object({
  id: audioAssetIdSchema,
  format: z.enum(VOICE_INPUT_AUDIO_ASSET_FORMATS),
  durationMs: z.number().min(0),
  byteSize: z.number().positive(),
  source: z.enum(['microphone', 'ring']),
})
export type HistoryAudioAsset = Readonly<z.infer<typeof historyAudioAssetSchema>>

export const transcriptionFailureSchema = z.object({
  reason: z.enum(VOICE_INPUT_TRANSCRIPTION_FAILURE_REASONS),
  businessCode: z.number().nullable().optional(),
  code: z.string().optional(),
})
export type VoiceInputHistoryTranscriptionFailure = Readonly<z.infer<typeof transcriptionFailureSchema>>

const voiceInputHistoryEntrySchema = z.object({
  id: z.string(),
  /** When it was said, in milliseconds since the epoch. */
  timestamp: z.number(),
  /** The account that spoke. Only files of an older version, and the first moments after a sign-in, lack it. */
  owner: z.string().optional(),
  type: z.enum(['transcription', 'askAi']),
  /** The recognised speech. */
  transcribedText: z.string(),
  trigger: z.enum(VOICE_INPUT_HISTORY_TRIGGERS).optional(),
  entryKind: z.enum(VOICE_INPUT_HISTORY_ENTRY_KINDS).optional(),
  outcome: z.enum(VOICE_INPUT_HISTORY_OUTCOMES).optional(),
  truncated: z.boolean().optional(),
  dictationPostProcessLevel: z.literal(VOICE_INPUT_HISTORY_DICTATION_LEVELS).optional(),
  /** What the request settled on: the polished transcript, the answer or the query. */
  finalText: z.string().optional(),
  selectedText: z.string().optional(),
  /** Read through accessibility, or by a simulated copy. */
  selectedTextMethod: z.enum(['ax', 'copy']).optional(),
  aiResult: z.object({ body: z.string(), title: z.string().optional() }).optional(),
  audioAsset: historyAudioAssetSchema.optional(),
  transcriptionFailure: transcriptionFailureSchema.optional(),
  /** The application that had the focus. */
  app: z.string().optional(),
  bundleId: z.string().optional(),
})
export type VoiceInputHistoryEntry = Readonly<z.infer<typeof voiceInputHistoryEntrySchema>>

/** An entry before the history gives it its id, and the time of what was said just now. */
export type NewVoiceInputHistoryEntry = Omit<VoiceInputHistoryEntry, 'id' | 'timestamp'> &
  Partial<Pick<VoiceInputHistoryEntry, 'timestamp'>>

/** One field that does not fit discards the entry. */
export function isVoiceInputHistoryEntry(value: unknown): value is VoiceInputHistoryEntry {
  return voiceInputHistoryEntrySchema.safeParse(value).success
}

export function isSafeVoiceInputAudioAssetId(value: unknown): value is string {
  return audioAssetIdSchema.safeParse(value).success
}

export function isWithinVoiceInputHistoryRetention(timestamp: number, now: number): boolean {
  return now - timestamp < VOICE_INPUT_HISTORY_RETENTION_MS
}

export function isSelectionBasedAssistantTrigger(trigger: unknown): boolean {
  return trigger === 'selection_auto'
}
