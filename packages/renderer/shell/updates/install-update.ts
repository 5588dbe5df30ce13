import { isCancelledOperation } from '#renderer/foundation/platform/ipc-result'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { updatesInstallFailed } from '#renderer/messages/updates'
import { toastApi } from '#renderer/ui/toast-api'

/** Installs the downloaded update, which restarts the application unless a window has unsaved work. */
export async function installUpdate(): Promise<void> {
  try {
    await getPlatform().updater.install()
  } catch (error) {
    // Cancelled means that the user chose to stay. Nothing has changed.
    if (!isCancelledOperation(error)) toastApi.error(updatesInstallFailed())
  }
}
