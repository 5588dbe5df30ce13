import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'
import { ALLOWED_RECORDING_UPLOAD_HEADERS } from './recording-vault-channels'

const prepareRequestSchema = z.object({
  taskId: z.uuid(),
  token: z.string().min(1).max(16_384),
  apiBaseUrl: z.url().max(2048),
})
const uploadRequestSchema = prepareRequestSchema.extend({
  artifactId: z.uuid(),
  headers: z.partialRecord(
    z.enum(ALLOWED_RECORDING_UPLOAD_HEADERS),
    z
      .string()
      .max(1024)
      .regex(/^[^\r\n]*$/),
  ),
})

const failureCodeSchema = z.enum([
  'cancelled',
  'extract-failed',
  'native-unavailable',
  'native-unsupported',
  'no-audio-track',
  'storage-unavailable',
  'unknown-codec',
  'unsupported-channels',
])

const prepareResultSchema = z.discriminatedUnion('ok', [
  z.object({
    ok: z.literal(true),
    artifactId: z.string(),
    mode: z.enum(['passthrough', 'copy', 'transcode']),
    size: z.number(),
    sourceCodec: z.string(),
    durationSeconds: z.number(),
  }),
  z.object({ ok: z.literal(false), code: failureCodeSchema }),
])

export type AudioPrepareRequest = z.infer<typeof prepareRequestSchema>
export type AudioUploadRequest = z.infer<typeof uploadRequestSchema>
export type AudioPrepareResult = z.infer<typeof prepareResultSchema>
export type AudioImportCode = z.infer<typeof failureCodeSchema>

export interface AudioImportProgress {
  readonly taskId: string
  readonly phase: 'prepare' | 'upload'
  readonly progress: number
}

const channels = platformChannels.audioImport

/** A failed request has an `AudioImportCode` as its code. */
export const audioImportRequests = {
  /** The bridge turns the page's file into this path. */
  [channels.prepare]: request({
    args: [z.string().min(1).max(32_768), prepareRequestSchema],
    reply: prepareResultSchema,
  }),
  [channels.upload]: request({
    args: [uploadRequestSchema],
    reply: z.object({ status: z.number(), body: z.string() }),
  }),
  /** Takes a task id. */
  [channels.cancel]: request({ args: [z.uuid()], reply: z.void() }),
  /** Takes an artifact id. */
  [channels.release]: request({ args: [z.uuid()], reply: z.void() }),
}

export interface AudioImportPushes {
  [platformChannels.audioImport.progress]: AudioImportProgress
}
