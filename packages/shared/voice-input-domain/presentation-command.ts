import { z } from 'zod'

/** An overlay page tells that it has drawn, or let go of, the snapshot of this presentation version. */
export const voiceInputPresentationCommandSchema = z.object({
  type: z.enum(['presentation_ready', 'presentation_exited']),
  surface: z.enum(['hud', 'popup']),
  version: z.int().positive(),
})
export type VoiceInputPresentationCommand = Readonly<z.infer<typeof voiceInputPresentationCommandSchema>>
