import type { LogData } from '#main/lib/logger'
import type { VoiceInputEvent } from '#shared/voice-input-domain/session-events'
import type { VoiceInputState } from '#shared/voice-input-domain/session-state'
import type { RuntimeVoiceInputSettings } from '#shared/voice-input-domain/voice-input-settings'

/** What every helper of the session works with. */
export interface SessionContext {
  getState(): VoiceInputState
  dispatch(event: VoiceInputEvent): void
  /** The session has been shut down; later input is ignored. */
  isInactive(): boolean
  getSettings(): RuntimeVoiceInputSettings
  isOnline(): boolean
  /** Wall-clock time, for events. */
  now(): number
  /** For durations. */
  monotonicNow(): number
  logInfo(message: string, data: LogData): void
}

/** The durations of a take, from the key press to the delivered text, all under one message. */
export function logTiming({ logInfo }: SessionContext, phase: string, elapsedMs: number, data: LogData = {}): void {
  logInfo('voice input timing', { phase, elapsedMs, ...data })
}
