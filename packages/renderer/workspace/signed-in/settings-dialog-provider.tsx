import { type ReactNode, useMemo, useState } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import {
  closeSettingsWindow,
  openSettingsWindow,
  reportOpenFailure,
  type SettingsOpener,
  SettingsOpenerContext,
} from '#renderer/shell/settings-opener'
import type { SettingsSectionId } from '#renderer/shell/settings-parts/section-ids'

const SettingsDialog = lazyPiece(async () => (await import('#renderer/settings/settings-dialog')).SettingsDialog)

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
    <SettingsOpenerContext value={opener}>
      {children}
      {!isDesktop && <SettingsDialog open={open} onOpenChange={setOpen} initialSection={initialSection} />}
    </SettingsOpenerContext>
  )
}
