import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import type { VoiceInputIpcCommand } from '#shared/ipc/voice-input-command'

/** The reply is not awaited: the core drops stale commands, and a snapshot shows the effect of the others. */
export function sendVoiceInputCommand(command: VoiceInputIpcCommand): void {
  void getDesktopBridge()?.voiceInput.command(command)
}

/** What the core compares with the window, to know that a measurement is not out of date. */
export function readOverlayViewport() {
  return { width: window.innerWidth, height: window.innerHeight, devicePixelRatio: window.devicePixelRatio }
}
