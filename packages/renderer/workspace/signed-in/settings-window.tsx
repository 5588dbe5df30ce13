import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { useAccessToken } from '#renderer/foundation/session/session'
import { SettingsWindowPage } from '#renderer/settings/settings-window-page'
import { LinksToMainWindow } from '../content-windows/links-to-main-window'
import { SyncSocketProvider } from '../sync/sync-socket-provider'

/** The settings in a window of their own, which follows changes made elsewhere as the others do. */
export function SettingsWindow() {
  return (
    <>
      {useIsDesktop() && <LinksToMainWindow />}
      <SyncSocketProvider token={useAccessToken()} />
      <SettingsWindowPage />
    </>
  )
}
