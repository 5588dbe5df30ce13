import { createInitialVoiceInputState, type VoiceInputState } from '#shared/voice-input-domain/session-state'
import { toVoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'

export interface PresentOptions {
  readonly audioLevel?: number
  readonly historyRevision?: number
  /** Whether the core has shown the result card's window. */
  readonly revealed?: boolean
}

/** Makes snapshots as the core sends them: each showing of an overlay has a presentation version of its own. */
export function createPresenter() {
  let lastVersion = 0
  const showings = { hud: { key: '', version: 0 }, popup: { key: '', version: 0 } }

  function versionOf(surface: 'hud' | 'popup', key: string): number {
    if (showings[surface].key !== key) {
      lastVersion += 1
      showings[surface] = { key, version: lastVersion }
    }
    return showings[surface].version
  }

  return (state: Partial<VoiceInputState>, options: PresentOptions = {}): VoiceInputSnapshot => {
    const { audioLevel, historyRevision, revealed = true } = options
    const whole = { ...createInitialVoiceInputState(0), sessionId: 'session-1', ...state }
    const snapshot = toVoiceInputSnapshot(whole, audioLevel, historyRevision)
    const { hud, popup, toast, sessionId } = snapshot
    const hudKey = hud.visible || toast !== null ? `${sessionId} ${toast?.id}` : ''
    const popupKey = popup.visible ? `${sessionId}` : ''
    return {
      ...snapshot,
      hud: { ...hud, presentationVersion: versionOf('hud', hudKey) },
      popup: {
        ...popup,
        presentationVersion: versionOf('popup', popupKey),
        placementMode: 'bottom',
        revealed: popup.visible && revealed,
      },
    }
  }
}
