import type { HelperStatus } from '#main/native-helpers/helper-process'
import type { VoiceInputShortcutCaptureErrorCode } from '#shared/voice-input-domain/key-listener-vocabulary'

/** Why a page got no chord, or could not try one. */
export class ShortcutCaptureError extends Error {
  constructor(
    readonly code: VoiceInputShortcutCaptureErrorCode,
    readonly reason?: string,
  ) {
    super(reason ?? code)
    this.name = 'ShortcutCaptureError'
  }
}

export function isShortcutCaptureError(error: unknown): error is ShortcutCaptureError {
  return error instanceof ShortcutCaptureError
}

export type PlatformHotkeyPermission = 'ready' | 'permission_required' | 'unavailable'

/** What is in the way of capturing or trying a chord now, if anything. */
export function evaluateShortcutCaptureReadiness(facts: {
  readonly isSupported: boolean
  readonly isSystemRunning: boolean
  readonly platformPermission: PlatformHotkeyPermission
  readonly listenerStatus: HelperStatus
  readonly isListenerRunning: boolean
}): VoiceInputShortcutCaptureErrorCode | undefined {
  const { platformPermission, listenerStatus } = facts
  if (!facts.isSupported) return 'unsupported_platform'
  if (!facts.isSystemRunning) return 'voice_input_disabled'
  if (platformPermission === 'permission_required' || listenerStatus.kind === 'permission_error') {
    return 'accessibility_not_ready'
  }
  const isReady = facts.isListenerRunning && listenerStatus.kind === 'ready' && platformPermission !== 'unavailable'
  return isReady ? undefined : 'listener_not_ready'
}
