import { settingsSaveFailed } from '#renderer/messages/settings'
import { voiceSettingsNotStarted } from '#renderer/messages/voice-input-settings'
import {
  isVoiceKeyboardPermissionGranted,
  openPermissionAccess,
  openSystemSettings,
} from '#renderer/permission/permission-client'
import { toastApi } from '#renderer/ui/toast-api'
import type { VoiceInputSettingsPatch } from '#shared/ipc/voice-input'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import { voiceSettingsStore } from './voice-input-settings'

const KEYBOARD_SETTINGS_URL = 'x-apple.systempreferences:com.apple.preference.keyboard'

/** Returns whether the change was saved, and tells the user if it was not. */
export async function saveVoiceSettings(patch: VoiceInputSettingsPatch): Promise<boolean> {
  const { success } = await voiceSettingsStore.update(patch)
  if (!success) toastApi.error(settingsSaveFailed())
  return success
}

/** Turns the voice keyboard on, which also starts one that has stopped. Returns whether it runs. */
export async function startVoiceKeyboard(): Promise<boolean> {
  const { success } = await voiceSettingsStore.update({ enabled: true })
  if (!success) toastApi.error(voiceSettingsNotStarted())
  return success
}

export function openVoiceGuide(): void {
  void openPermissionAccess('voice-keyboard')
}

export function openKeyboardSettings(): void {
  openSystemSettings(KEYBOARD_SETTINGS_URL)
}

/** Turning it on opens the guide for someone who is new to it or still lacks a permission. */
export async function switchVoiceKeyboard(
  enabled: boolean,
  { isNew, permissionState }: { readonly isNew: boolean; readonly permissionState: PermissionSnapshot | null },
): Promise<void> {
  if (!enabled) await saveVoiceSettings({ enabled })
  if (!enabled || !(await startVoiceKeyboard())) return
  if (isNew || (permissionState !== null && !isVoiceKeyboardPermissionGranted(permissionState))) openVoiceGuide()
}

/** The practice needs a running voice keyboard. One that shows as on may have failed, or be about to stop. */
export async function practiseVoiceKeyboard(): Promise<void> {
  if (await startVoiceKeyboard()) await openPermissionAccess('voice-keyboard', { practice: true })
}
