import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

export const recordingCaptureRequests = {
  /** Answers false, and leaves the application running, while a window is recording. */
  [platformChannels.recordingCapture.relaunch]: request({ args: [], reply: z.boolean() }),
}
