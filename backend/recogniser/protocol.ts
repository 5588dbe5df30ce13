import { z } from 'zod'

/** What the text is for. It decides who comes first, and where speech may be cut. */
export type Purpose = 'dictation' | 'captions' | 'recording'

/** What the recogniser is asked. A take is one stream of 16-bit mono PCM at 16 kHz; its number is never used again. */
export type RecogniserRequest =
  | {
      readonly type: 'open'
      readonly take: number
      readonly purpose: Purpose
      /** As the client names it. */
      readonly language: string | null
      /** Somebody who dictates has chosen it. */
      readonly isLanguageChosen: boolean
      /** The languages that the same person has dictated in lately. */
      readonly spoken: readonly string[]
    }
  | { readonly type: 'audio'; readonly take: number; readonly pcm: Uint8Array }
  | { readonly type: 'end'; readonly take: number }
  | { readonly type: 'cancel'; readonly take: number }

const take = z.number()
const sample = z.number()

/** Samples count from the start of the take. */
export const recogniserEventSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ready') }),
  /** A sentence or two. Later passages with the same start replace a partial one. */
  z.object({
    type: z.literal('passage'),
    take,
    state: z.enum(['partial', 'final']),
    text: z.string(),
    startSample: sample,
    endSample: sample,
  }),
  /** Everything before this sample has its final text. The language is set once it is certain. */
  z.object({ type: z.literal('progress'), take, untilSample: sample, language: z.string().nullable() }),
  /** The text is complete. */
  z.object({ type: z.literal('end'), take }),
])
export type RecogniserEvent = z.infer<typeof recogniserEventSchema>
