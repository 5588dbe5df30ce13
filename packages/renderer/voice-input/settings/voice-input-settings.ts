import { createExternalStore, type ReadableStore } from '#renderer/foundation/browser/external-store'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { settingsSaveFailed } from '#renderer/messages/settings'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { IpcReply } from '#shared/ipc/reply'
import type { VoiceInputSettingsPatch } from '#shared/ipc/voice-input'
import {
  DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'

const RELOAD_DELAY_MS = 2000

type VoiceInputBridge = Pick<DesktopBridge['voiceInput'], 'getSettings' | 'onSettingsChanged' | 'updateSettings'>

type VoiceSettingsReply = IpcReply<VoiceInputSettingsSnapshot>

/** The snapshot is null until the core has answered. */
interface VoiceSettingsStore extends ReadableStore<VoiceInputSettingsSnapshot | null> {
  /** Never rejects: a request that throws becomes a failed reply. */
  update(patch: VoiceInputSettingsPatch): Promise<VoiceSettingsReply>
}

function createVoiceSettingsStore(voiceInput: VoiceInputBridge | undefined): VoiceSettingsStore {
  const store = createExternalStore<VoiceInputSettingsSnapshot | null>(null)
  let isFollowing = false

  async function load(): Promise<void> {
    const reply = await voiceInput?.getSettings().catch(() => null)
    // Settings that were pushed meanwhile are newer.
    if (store.get() !== null) return
    if (reply?.success) store.set(reply.data)
    else setTimeout(load, RELOAD_DELAY_MS)
  }

  return {
    getSnapshot: store.get,
    subscribe(listener) {
      if (!isFollowing && voiceInput !== undefined) {
        isFollowing = true
        voiceInput.onSettingsChanged(store.set)
        void load()
      }
      return store.subscribe(listener)
    },
    async update(patch) {
      const reply = await voiceInput?.updateSettings(patch).catch(() => null)
      // A change can be saved and still fail to take effect, and the core pushes nothing then.
      const current = reply?.success ? reply : await voiceInput?.getSettings().catch(() => null)
      if (current?.success) store.set(current.data)
      return (
        reply ?? {
          success: false,
          error: { code: 'VOICE_INPUT_ERROR', message: settingsSaveFailed(), retryable: true },
        }
      )
    },
  }
}

export const voiceSettingsStore = createVoiceSettingsStore(getDesktopBridge()?.voiceInput)

const selectAll = (settings: VoiceInputSettingsSnapshot | null) => settings

/** Null until the core has answered. */
export function useLoadedVoiceInputSettings(): VoiceInputSettingsSnapshot | null {
  return useStoreSelector(voiceSettingsStore, selectAll)
}

/** The defaults until the core has answered. */
export function useVoiceInputSettings(): VoiceInputSettingsSnapshot {
  return useLoadedVoiceInputSettings() ?? DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT
}
