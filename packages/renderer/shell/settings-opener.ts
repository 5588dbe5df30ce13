import { createContext, useContext } from 'react'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { prewarmAccessToken } from '#renderer/foundation/session/session'
import { createLogger } from '#renderer/foundation/telemetry/console-logger'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { settingsTitle } from '#renderer/messages/settings'
import { settingsNotOpened } from '#renderer/messages/workspace'
import { toastApi } from '#renderer/ui/toast-api'
import type { SettingsSectionId } from './settings-parts/section-ids'

const logger = createLogger({ prefix: 'Settings', enableInProd: true })

export interface SettingsOpener {
  /** Whether the dialog is open. Always false on the desktop, where settings have their own window. */
  readonly open: boolean
  readonly initialSection: SettingsSectionId | undefined
  openDialog(section?: SettingsSectionId): void
  closeDialog(): void
  setOpen(open: boolean): void
}

/** Filled by the window, which shows the settings. */
export const SettingsOpenerContext = createContext<SettingsOpener | null>(null)

/** The id of the window that this page has opened. */
let settingsWindow: Promise<string> | undefined

export async function openSettingsWindow(section?: SettingsSectionId): Promise<void> {
  const { env, windows } = getPlatform()
  if (env.target !== 'desktop') return
  prewarmAccessToken().catch((error) => logger.warn('Failed to prewarm auth token:', error))
  const route = section === undefined ? '/settings' : `/settings?section=${section}`
  const size = { width: 960, height: 720 }
  // The core keeps to one settings window: it shows the one that is open.
  settingsWindow = windows.open({ route, title: settingsTitle(), size })
  await settingsWindow
}

export function reportOpenFailure(error: unknown): void {
  if (error instanceof Error && error.message.includes('closed while opening')) return
  reportRendererError(error, 'settings', { scope: 'open-window' })
  toastApi.error(settingsNotOpened())
}

export function closeSettingsWindow(): void {
  const opened = settingsWindow
  settingsWindow = undefined
  opened
    ?.then((id) => getPlatform().windows.close(id))
    .catch((error) => reportRendererError(error, 'settings', { scope: 'close-window' }))
}

export function useOptionalSettingsDialog(): SettingsOpener | undefined {
  return useContext(SettingsOpenerContext) ?? undefined
}

export function useSettingsDialog(): SettingsOpener {
  const opener = useOptionalSettingsDialog()
  if (opener === undefined) throw new Error('useSettingsDialog must be used within SettingsDialogProvider')
  return opener
}
