/*
 * Describes both directions of the conversation with the audio helper as Zod schemas and derives
 * the TypeScript types from them, so that checks and types cannot drift apart. `operation` selects
 * the shape of a command and `kind` that of a message; an unknown value of either fails to parse.
 */
import { z } from 'zod'

/**
 * Zero and fractions are refused.
 */
const count = z.number().int().positive()
const files = { input: z.string(), output: z.string() }

/** The one line that `macos-audio-import` reads. */
export const audioHelperCommandSchema = z.discriminatedUnion('operation', [
  z.object({ operation: z.literal('probe'), input: z.string() }),
  z.object({ operation: z.literal('copy'), ...files }),
  z.object({ operation: z.literal('transcode'), ...files, sampleRate: count, numberOfChannels: count, bitrate: count }),
])
export type AudioHelperCommand = z.infer<typeof audioHelperCommandSchema>

/**
 * Unlike in a command, the sample rate may be fractional here, and a duration of zero is accepted.
 */
const probedAudioSchema = z.object({
  codec: z.string().min(1).max(64),
  aacLc: z.boolean(),
  trackCount: count,
  numberOfChannels: count,
  sampleRate: z.number().positive(),
  durationSeconds: z.number().min(0),
})
export type ProbedAudio = z.infer<typeof probedAudioSchema>

/** The lines that it writes. */
export const audioHelperMessageSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('probe'), source: probedAudioSchema }),
  z.object({ kind: z.literal('progress'), value: z.number().min(0).max(1) }),
  z.object({ kind: z.literal('complete') }),
  z.object({
    kind: z.literal('failure'),
    code: z.enum(['native-unsupported', 'no-audio-track', 'storage-unavailable', 'extract-failed']),
  }),
])
export type AudioHelperMessage = z.infer<typeof audioHelperMessageSchema>
