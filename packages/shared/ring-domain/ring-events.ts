import { z } from 'zod'

/** The key codes of the ring's touch gestures. */
export const RING_KEY_CODES = { longPress: 0, doubleTap: 2, swipeUp: 4, swipeDown: 5 } as const

export const RING_AUDIO_SAMPLE_RATE = 8000
export const RING_AUDIO_PACKET_MS = 55

/** The response that ends the audio of a touch. */
export const RING_TOUCH_AUDIO_FINISH = { kind: 'audio', sub: 4 } as const

/** A break in the sequence of audio packets. */
export const audioDiscontinuityPayloadSchema = z.strictObject({
  reason: z.enum(['bufferedGapSkip', 'oldSequenceRestart']),
  expectedSeq: z.number(),
  observedSeq: z.number(),
  skippedPacketCount: z.number().optional(),
})

export type RingAudioDiscontinuity = z.infer<typeof audioDiscontinuityPayloadSchema>
