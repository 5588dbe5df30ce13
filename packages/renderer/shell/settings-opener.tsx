import { createContext, type ReactNode, useContext, useMemo, useState } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { prewarmAccessToken } from '#renderer/foundation/session/session'
import { createLogger } from '#renderer/foundation/telemetry/console-logger'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { settingsTitle } from '#renderer/messages/settings'
import { settingsNotOpened } from '#renderer/messages/workspace'
import type { SettingsSectionId } from '#renderer/settings/section-ids'
import { toastApi } from '#renderer/ui/toast-api'

const logger = createLogger({ prefix: 'Settings', enableInProd: true })

const SettingsDialog = lazyPiece(async () => (await import('#renderer/settings/settings-dialog')).SettingsDialog)

export interface SettingsOpener {
  /** Whether the dialog is open. Always false on the desktop, where settings have their own window. */
  readonly open: boolean
  readonly initialSection: SettingsSectionId | undefined
  openDialog(section?: SettingsSectionId): void
  closeDialog(): void
  setOpen(open: boolean): void
}

const OpenerContext = createContext<SettingsOpener | null>(null)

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

function reportOpenFailure(error: unknown): void {
  if (error instanceof Error && error.message.includes('closed while opening')) return
  reportRendererError(error, 'settings', { scope: 'open-window' })
  toastApi.error(settingsNotOpened())
}

function closeSettingsWindow(): void {
  const opened = settingsWindow
  settingsWindow = undefined
  opened
    ?.then((id) => getPlatform().windows.close(id))
    .catch((error) => reportRendererError(error, 'settings', { scope: 'close-window' }))
}

/** Opens settings for everything inside: as a window on the desktop, as a dialog in a browser. */
export function SettingsDialogProvider({ children }: { children: ReactNode }) {
  const isDesktop = useIsDesktop()
  const [open, setOpen] = useState(false)
  const [initialSection, setInitialSection] = useState<SettingsSectionId>()

  const opener = useMemo<SettingsOpener>(
    () => ({
      open: open && !isDesktop,
      initialSection,
      setOpen,
      openDialog(section) {
        if (isDesktop) return void openSettingsWindow(section).catch(reportOpenFailure)
        setInitialSection(section)
        setOpen(true)
      },
      closeDialog() {
        if (isDesktop) return closeSettingsWindow()
        setOpen(false)
        setInitialSection(undefined)
      },
    }),
    [open, initialSection, isDesktop],
  )

  return (
    <OpenerContext value={opener}>
      {children}
      {!isDesktop && <SettingsDialog open={open} onOpenChange={setOpen} initialSection={initialSection} />}
    </OpenerContext>
  )
}

export function useOptionalSettingsDialog(): SettingsOpener | undefined {
  return useContext(OpenerContext) ?? undefined
}

export function useSettingsDialog(): SettingsOpener {
  const opener = useOptionalSettingsDialog()
  if (opener === undefined) throw new Error('useSettingsDialog must be used within SettingsDialogProvider')
  return opener
}
