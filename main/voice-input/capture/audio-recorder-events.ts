import { z } from 'zod'

export const CAPTURE_FAILED_MESSAGE = 'Audio recorder capture failed.'

/** Base64 in its one canonical form, of whole 16-bit samples. */
function isPcmBase64(data: string): boolean {
  const bytes = Buffer.from(data, 'base64')
  return bytes.length > 0 && bytes.length % 2 === 0 && bytes.toString('base64') === data
}

/** The helper's clock; an event without a time is stamped on arrival. */
const ts = z.number().catch(() => Date.now())
const sessionId = z.string()
/** The helper's own message is replaced by a fixed one. */
const message = z
  .unknown()
  .optional()
  .transform(() => CAPTURE_FAILED_MESSAGE)

export const audioRecorderEventSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('status'), state: z.string(), ts }),
  z.object({ type: z.literal('device_set'), name: z.string(), ts }),
  z.object({
    type: z.literal('audio_chunk'),
    sessionId: sessionId.min(1),
    data: z.string().refine(isPcmBase64),
    /** False for samples delivered before the device is really recording. */
    captureReady: z.boolean(),
    ts,
  }),
  z.object({ type: z.enum(['recording_started', 'recording_stopped']), sessionId, ts }),
  z.object({ type: z.enum(['error', 'permission_error']), sessionId, message, ts }),
])
export type AudioRecorderHelperEvent = z.output<typeof audioRecorderEventSchema>
