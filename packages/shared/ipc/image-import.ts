import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

const label = z.string().trim().min(1).max(240)

export const imageImportRequestSchema = z.strictObject({
  taskId: z.uuid(),
  /** What the camera helper shows, in the user's language. */
  labels: z.strictObject({ title: label, instruction: label, chooseDevice: label, cancel: label }),
})
export type ImageImportRequest = z.infer<typeof imageImportRequestSchema>

const captureResultSchema = z.union([
  z.object({ kind: z.literal('image'), bytes: z.custom<Uint8Array>() }),
  z.object({ kind: z.enum(['cancelled', 'unavailable', 'failed']) }),
])
export type ImageCaptureResult = z.infer<typeof captureResultSchema>

export const imageImportRequests = {
  /** Takes a photo with a nearby phone, and returns it as a PNG file. */
  [platformChannels.imageImport.capture]: request({ args: [imageImportRequestSchema], reply: captureResultSchema }),
  /** Takes a task id. */
  [platformChannels.imageImport.cancel]: request({ args: [z.unknown()], reply: z.void() }),
}
