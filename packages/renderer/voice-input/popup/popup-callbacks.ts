import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import type { Rectangle } from '#shared/geometry/clamp-bounds'
import type { VoiceInputPresentationCommand } from '#shared/voice-input-domain/presentation-command'
import { readOverlayViewport, sendVoiceInputCommand } from '../overlay/send-command'

/** What the user does with the result card, and what the core must know to place it and to let it stay. */
export interface PopupCallbacks {
  /** Rejects when the text did not reach the clipboard. */
  onCopy(): Promise<void>
  onHoverChange(hovering: boolean): void
  onInteractionChange(active: boolean): void
  onBoundsChange(bounds: Rectangle | null): void
  onClose(): void
  onEscape(): void
  onPresentation(command: VoiceInputPresentationCommand): void
}

async function copyResult(version: number): Promise<void> {
  const reply = await getDesktopBridge()?.voiceInput.copyResult(version)
  if (reply !== undefined) unwrapIpcResult(reply)
}

/** Callbacks for one presentation of the card; a late call still names the presentation it was meant for. */
export function createPopupCallbacks(version: number): PopupCallbacks {
  const send = sendVoiceInputCommand
  return {
    onCopy: () => copyResult(version),
    onHoverChange: (hovering) => send({ type: 'hover_result', hovering, version }),
    onInteractionChange: (active) => send({ type: 'set_popup_interaction', active, version }),
    onBoundsChange: (bounds) =>
      send({ type: 'set_popup_card_bounds', bounds, version, viewport: readOverlayViewport() }),
    onClose: () => send({ type: 'dismiss_result', reason: 'close', version }),
    onEscape: () => send({ type: 'dismiss_result', reason: 'escape', version }),
    onPresentation: send,
  }
}
