import { z } from 'zod'
import type { Immutable } from '../state/immutable'

/** A text that a card shows, or that is being typed. */
export const voiceInputResultSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.enum(['dictation', 'assistant']), body: z.string() }),
  z.object({ kind: z.literal('rewrite'), body: z.string(), instruction: z.string() }),
])
export type VoiceInputResult = Immutable<z.infer<typeof voiceInputResultSchema>>
