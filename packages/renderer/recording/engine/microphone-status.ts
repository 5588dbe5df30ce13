import { z } from 'zod'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'

const CHOICE_KEY = 'tessaloom.recording.microphone'

/** "no-signal" is digital silence or no samples at all; "quiet" is a room in which nobody has spoken for a while. */
export type MicrophoneSignal = 'unknown' | 'active' | 'quiet' | 'no-signal'

export interface CapturedDevice {
  /** Null when the system's default device is used and its own id is not known. */
  readonly deviceId: string | null
  readonly label: string
  readonly groupId?: string
}

export interface MicrophoneCaptureStatus {
  readonly signal: MicrophoneSignal
  readonly device: CapturedDevice | null
}

export type MicrophoneSwitchStatus =
  | { readonly kind: 'idle' | 'pending' }
  | {
      readonly kind: 'failed'
      readonly failure: { readonly requestedDeviceId: string | null; readonly fallbackDeviceId: string | null }
    }

export const NOT_CAPTURING: MicrophoneCaptureStatus = { signal: 'unknown', device: null }

// Written by the microphone controller only.
export const microphoneCaptureStatus = createExternalStore<MicrophoneCaptureStatus>(NOT_CAPTURING)
export const microphoneSwitchStatus = createExternalStore<MicrophoneSwitchStatus>(
  { kind: 'idle' },
  (current, next) => current.kind === next.kind && next.kind !== 'failed',
)

const choiceSchema = z.object({ deviceId: z.string().nullable(), label: z.string() })

/** A null id chooses automatically. The label names the device while it is not connected. */
export type MicrophoneChoice = z.output<typeof choiceSchema>

export function readMicrophoneChoice(): MicrophoneChoice {
  return parseJsonAs(choiceSchema, readLocalPreference(CHOICE_KEY) ?? '') ?? { deviceId: null, label: '' }
}

export function rememberMicrophoneChoice(choice: MicrophoneChoice): void {
  writeLocalPreference(CHOICE_KEY, JSON.stringify(choice))
}
