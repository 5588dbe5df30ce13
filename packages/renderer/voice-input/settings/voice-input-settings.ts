import { createExternalStore, type ExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import {
  DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'

type VoiceInputBridge = Pick<DesktopBridge['voiceInput'], 'getSettings' | 'onSettingsChanged'>

/** The voice keyboard's settings; the defaults until the core has answered. */
function createVoiceInputSettings(voiceInput: VoiceInputBridge | undefined): ExternalStore<VoiceInputSettingsSnapshot> {
  const store = createExternalStore(DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT)
  let isFollowing = false

  async function follow(bridge: VoiceInputBridge): Promise<void> {
    isFollowing = true
    let isChanged = false
    bridge.onSettingsChanged((settings) => {
      isChanged = true
      store.set(settings)
    })
    const reply = await bridge.getSettings()
    // What was pushed meanwhile is newer.
    if (reply.success && !isChanged) store.set(reply.data)
  }

  return {
    ...store,
    subscribe(listener) {
      if (!isFollowing && voiceInput !== undefined) void follow(voiceInput)
      return store.subscribe(listener)
    },
  }
}

const settings = createVoiceInputSettings(getDesktopBridge()?.voiceInput)

export function useVoiceInputSettings(): VoiceInputSettingsSnapshot {
  return useStore(settings)
}
