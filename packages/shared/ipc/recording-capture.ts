import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

const channels = platformChannels.recordingCapture

const systemAudioAvailabilitySchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('available') }),
  z.object({ kind: z.literal('unavailable'), reason: z.enum(['platform', 'os-version']) }),
])

/** `isContinuity` marks a phone used as a microphone; null when the system cannot tell. */
export const audioInputDeviceMetadataSchema = z.object({ label: z.string(), isContinuity: z.boolean().nullable() })

export type SystemAudioAvailability = z.output<typeof systemAudioAvailabilitySchema>
export type AudioInputDeviceMetadata = z.output<typeof audioInputDeviceMetadataSchema>

export const recordingCaptureRequests = {
  /** Microseconds on the clock that stamps captured audio; null where there is no such clock. */
  [channels.readCaptureTime]: request({ args: [], reply: z.number().nullable() }),
  [channels.getAudioInputDeviceMetadata]: request({
    args: [],
    reply: z.array(audioInputDeviceMetadataSchema).nullable(),
  }),
  [channels.isLaptopLidClosed]: request({ args: [], reply: z.boolean().nullable() }),
  [channels.probeAvailability]: request({ args: [], reply: systemAudioAvailabilitySchema }),
  /** Any mode but "selfcheck" means "recording". The outcome arrives as pushes. */
  [channels.start]: request({ args: [z.unknown().optional()], reply: z.void() }),
  [channels.stop]: request({ args: [], reply: z.void() }),
  /** Answers false, and leaves the application running, while a window is recording. */
  [channels.relaunch]: request({ args: [], reply: z.boolean() }),
  // Anything but true withdraws the page's claim.
  [channels.reportActive]: request({ args: [z.unknown()], reply: z.void() }),
  [channels.setPreventSleep]: request({ args: [z.unknown()], reply: z.void() }),
}

/** 200 ms of 16-bit little-endian mono samples. */
export interface SystemAudioFrame {
  readonly data: Uint8Array
  readonly sampleRate: number
  readonly capturedAtMs: number
}

export interface SystemAudioFailure {
  readonly code: 'system-audio-unavailable' | 'system-audio-failed'
  readonly message: string
}

export interface AudioteeWatchdogEvent {
  readonly kind: 'restarting' | 'recovered' | 'exhausted' | 'silent'
  readonly attempt: number
  readonly reason?: 'no-block' | 'exit'
}

export interface RecordingCapturePushes {
  [channels.frame]: SystemAudioFrame
  [channels.failure]: SystemAudioFailure
  [channels.watchdog]: AudioteeWatchdogEvent
  /** Pages must persist the audio they hold now. */
  [channels.flush]: undefined
}
