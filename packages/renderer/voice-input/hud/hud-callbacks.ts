import type { HudHitRegions } from '#shared/ipc/voice-input-command'
import type { VoiceInputPresentationCommand } from '#shared/voice-input-domain/presentation-command'
import { readOverlayViewport, sendVoiceInputCommand } from '../overlay/send-command'

/** What the user does with the capsule, and what the core must know to bring the pointer to it. */
export interface HudCallbacks {
  onCancel(): void
  onRetry(): void
  onCloseError(): void
  onInteractiveChange(interactive: boolean): void
  onOpenChat(sessionId: string | undefined): void
  onToastHoverChange(hovering: boolean): void
  onConfirmHandoff(sessionId: string): void
  onDismissToast(): void
  onPresentation(command: VoiceInputPresentationCommand): void
  onHitRegionsChange(regions: HudHitRegions): void
}

/** Callbacks for one presentation of the capsule; a late call still names the presentation it was meant for. */
export function createHudCallbacks(version: number): HudCallbacks {
  const send = sendVoiceInputCommand
  return {
    onCancel: () => send({ type: 'hud_cancel_click', version }),
    onRetry: () => send({ type: 'hud_retry_click', version }),
    onCloseError: () => send({ type: 'hud_error_close_click', version }),
    onInteractiveChange: (interactive) => send({ type: 'set_hud_interactive', interactive, version }),
    onOpenChat: (sessionId) => send({ type: 'open_main_chat', version, ...(sessionId !== undefined && { sessionId }) }),
    onToastHoverChange: (hovering) => send({ type: 'hover_toast', hovering, version }),
    onConfirmHandoff: (sessionId) => send({ type: 'confirm_unsupported_handoff', version, sessionId }),
    onDismissToast: () => send({ type: 'dismiss_toast', version }),
    onPresentation: send,
    onHitRegionsChange: (regions) =>
      send({ type: 'set_hud_hit_regions', regions, version, viewport: readOverlayViewport() }),
  }
}
