import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

const text = z.coerce.string<string>()
const downloadRequestSchema = z.object({ taskId: text.trim(), url: text.trim(), suggestedName: text })
const downloadOutcomeSchema = z.enum(['saved', 'cancelled', 'failed'])

export type DownloadRequest = z.infer<typeof downloadRequestSchema>
export type DownloadOutcome = z.infer<typeof downloadOutcomeSchema>

export interface DownloadProgress {
  readonly taskId: string
  readonly receivedBytes: number
  /** 0 or less when the size is unknown. */
  readonly totalBytes: number
}

export const downloadsRequests = {
  /** Asks where to save, and resolves when the download has ended. */
  [platformChannels.downloads.save]: request({ args: [downloadRequestSchema], reply: downloadOutcomeSchema }),
  /** Downloads into a temporary folder and opens the file in its default application. */
  [platformChannels.downloads.openDocument]: request({
    args: [downloadRequestSchema],
    reply: z.enum(['opened', 'unsupported', 'cancelled', 'failed']),
  }),
  /** Shows the file of a finished `save` in the file manager. False when it is gone. */
  [platformChannels.downloads.reveal]: request({ args: [text], reply: z.boolean() }),
}

export interface DownloadsPushes {
  [platformChannels.downloads.progress]: DownloadProgress
}
