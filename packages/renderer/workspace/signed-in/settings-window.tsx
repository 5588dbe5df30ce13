import { useAccessToken } from '#renderer/foundation/session/session'
import { SettingsWindowPage } from '#renderer/settings/settings-window-page'
import { SyncSocketProvider } from '../sync/sync-socket-provider'

/** The settings in a window of their own, which follows changes made elsewhere as the others do. */
export function SettingsWindow() {
  return (
    <>
      <SyncSocketProvider token={useAccessToken()} />
      <SettingsWindowPage />
    </>
  )
}
