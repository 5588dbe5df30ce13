import path from 'node:path'
import { app, dialog, MessageChannelMain, shell } from 'electron'
import type { Auth } from '#main/auth/wire-auth'
import type { Core } from '#main/lib/core'
import type { Windows } from '#main/windows/wire-windows'
import type { VaultLockSummary } from '#shared/diagnostic-feedback/desktop-slice'
import { classifyFsError } from './disk/fs-errors'
import type { RecordingVault } from './recording-vault'
import { bindVaultChannels } from './vault-ipc-binder'
import { createVaultReports } from './vault-reports'

export interface WiredRecordingVault {
  handleMediaRequest(request: Request): Promise<Response>
  /** Null before the vault is mounted. */
  getLockSummary(): VaultLockSummary | null
}

/** Registers the vault's channels. The vault itself loads on first use, or after the first frame. */
export function wireRecordingVault(
  core: Core,
  { windows, auth }: { windows: Windows; auth: Auth },
): WiredRecordingVault {
  const reports = createVaultReports(core)
  const shared = { reports, appOrigins: core.pageOrigins, getWindows: windows.manager.getAll }
  const logFailure = (message: string) => (cause: unknown) => reports.warnCode(message, classifyFsError(cause))
  let mounting: Promise<RecordingVault> | undefined
  let vault: RecordingVault | undefined

  function getDefaultDirectory(): string | undefined {
    try {
      return app.getPath('downloads')
    } catch (cause) {
      reports.warn('Failed to resolve default downloads directory', cause)
      return undefined
    }
  }

  function mount(): Promise<RecordingVault> {
    mounting ??= import('./recording-vault').then(({ mountDesktopRecordingVault }) => {
      vault = mountDesktopRecordingVault({
        ...shared,
        rootDir: path.join(core.userData, 'recordings'),
        apiBaseUrl: core.apiBaseUrl,
        getToken: auth.getSettledToken,
        createChannel: () => new MessageChannelMain(),
        showSaveDialog: (window, options) => dialog.showSaveDialog(window, options),
        getDefaultDirectory,
        openPath: (directory) => shell.openPath(directory),
      })
      return vault
    })
    return mounting
  }

  bindVaultChannels({
    ...shared,
    ipc: core.ipc,
    loadHandlers: async () => (await mount()).handlers,
    onHolderLost: (holderId, loss) => vault?.releaseHolder(holderId, loss),
  })
  core.afterFirstFrame('recording-vault', async () => void (await mount()))

  auth.onTokenMutation(() => vault?.invalidateUploads())
  auth.onBeforeAuthClear((token) =>
    mount()
      .then(({ unbindOwner }) => unbindOwner(token))
      .catch(logFailure('Unexpected error unbinding recording owner on auth clear')),
  )

  core.onQuit({
    async finalize() {
      vault?.invalidateUploads()
      await vault?.flushAndCloseAll().catch(logFailure('Shutdown flushAndCloseAll failed'))
    },
  })
  app.on('will-quit', () => {
    vault?.emergencySyncCloseAll()
    vault?.dispose().catch(logFailure('Final shutdown dispose failed'))
  })

  return {
    handleMediaRequest: async (request) => (await mount()).handleMediaRequest(request),
    getLockSummary: () => vault?.getLockSummary() ?? null,
  }
}
