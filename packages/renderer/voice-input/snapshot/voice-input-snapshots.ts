import { createExternalStore, type ReadableStore } from '#renderer/foundation/browser/external-store'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { createInitialVoiceInputState } from '#shared/voice-input-domain/session-state'
import { toVoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { areHudSnapshotsEqual, areVoiceInputToastsEqual, isSameData } from './snapshot-equality'

/** What screens show until the core has told them more. */
export const IDLE_VOICE_INPUT_SNAPSHOT = toVoiceInputSnapshot(createInitialVoiceInputState(0))

export interface VoiceInputSnapshots extends ReadableStore<VoiceInputSnapshot | null> {
  /** From 0 to 1. It changes many times a second and is read on each frame, so there is no subscription. */
  getAudioLevel(): number
}

/** The held snapshot, with what is new in the pushed one. Parts that look the same keep their identity. */
function mergeSnapshot(held: VoiceInputSnapshot, pushed: VoiceInputSnapshot): VoiceInputSnapshot {
  const next: VoiceInputSnapshot = {
    ...pushed,
    audioLevel: held.audioLevel,
    hud: areHudSnapshotsEqual(held.hud, pushed.hud) ? held.hud : pushed.hud,
    toast: areVoiceInputToastsEqual(held.toast, pushed.toast) ? held.toast : pushed.toast,
    popup: isSameData(held.popup, pushed.popup) ? held.popup : pushed.popup,
  }
  return isSameData(held, next) ? held : next
}

function createVoiceInputSnapshots(
  voiceInput: Pick<DesktopBridge['voiceInput'], 'onSnapshot'> | undefined,
): VoiceInputSnapshots {
  const store = createExternalStore<VoiceInputSnapshot | null>(null)
  let audioLevel = 0

  voiceInput?.onSnapshot((pushed) => {
    audioLevel = pushed.audioLevel
    const held = store.get()
    store.set(held === null ? pushed : mergeSnapshot(held, pushed))
  })
  return { getSnapshot: store.get, subscribe: store.subscribe, getAudioLevel: () => audioLevel }
}

/** The page's one subscription. It begins with the page's code, so that no push is missed. */
export const voiceInputSnapshots = createVoiceInputSnapshots(getDesktopBridge()?.voiceInput)

const selectAll = (snapshot: VoiceInputSnapshot | null) => snapshot ?? IDLE_VOICE_INPUT_SNAPSHOT

export function useVoiceInputSnapshot(): VoiceInputSnapshot {
  return useStoreSelector(voiceInputSnapshots, selectAll)
}
