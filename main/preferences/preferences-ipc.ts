import type { IpcServer } from '#main/ipc/ipc-server'
import { changeIdentity, type LeaveStep } from '#main/windows/content-windows/content-window-controller'
import type { BackendCellSnapshot } from '#shared/ipc/backend-env'
import { platformChannels } from '#shared/ipc/channels'
import type { AppLocaleStore } from './choose-locale'

export interface PreferencesIpcOptions {
  readonly ipc: IpcServer
  readonly locale: AppLocaleStore
  readonly backendCell: BackendCellSnapshot
  readonly contentWindows: LeaveStep
  /** Prepares the move to another backend; the application restarts at its end. */
  planBackendSwitch(cellId: string): () => Promise<void>
}

/** Handles requests for the application's language and backend. */
export function registerPreferencesIpcHandlers(options: PreferencesIpcOptions): void {
  const { ipc, locale, backendCell, contentWindows, planBackendSwitch } = options
  ipc.createSyncIpcHandler(platformChannels.locale.getSync, locale.getSnapshot)
  // The pages follow a new language as they are, so nothing has to be saved or ended for it.
  ipc.createIpcHandler(platformChannels.locale.set, locale.set)
  ipc.createSyncIpcHandler(platformChannels.backendEnv.getSync, () => backendCell)
  ipc.createIpcHandler(platformChannels.backendEnv.switch, async (cellId) => {
    if (cellId !== backendCell.cellId) await changeIdentity(contentWindows, planBackendSwitch(cellId))
  })
}
