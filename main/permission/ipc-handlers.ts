/*
 * Binds the permission channels to the center and the access window. Requests run a method of the
 * center or the window directly, while news travels the other way: the center emits a snapshot
 * when an entry has really changed, and that snapshot is broadcast.
 */
import type { IpcServer } from '#main/ipc/ipc-server'
import type { Broadcast } from '#main/ipc/push'
import { platformChannels } from '#shared/ipc/channels'
import type { PermissionKey } from '#shared/permission-domain/registry'
import type { PermissionAccessWindow } from './access-window'
import type { PermissionCenter } from './center'

export interface PermissionIpcOptions {
  readonly ipc: IpcServer
  readonly center: PermissionCenter
  readonly broadcast: Broadcast
  /** Fails where the system has no such settings. */
  openPane(key: PermissionKey): Promise<void>
}

export function registerPermissionIpcHandlers({ ipc, center, broadcast, openPane }: PermissionIpcOptions): void {
  const { permission } = platformChannels
  ipc.createIpcHandler(permission.getSnapshot, center.readSnapshot)
  ipc.createIpcHandler(permission.grant, center.grant)
  // The resulting snapshot is dropped here. Callers see a new state through the broadcast, which
  // does not come when the recheck changed nothing.
  ipc.createIpcHandler(permission.recheck, async (key) => {
    await center.recheck(key)
  })
  ipc.createIpcHandler(permission.openPane, openPane)
  // The unsubscribe function is not kept, so the broadcast lasts as long as the center.
  center.subscribe((snapshot) => broadcast(permission.changed, snapshot))
}

export function registerPermissionAccessIpcHandler(ipc: IpcServer, accessWindow: PermissionAccessWindow): void {
  const { permissionAccess } = platformChannels
  ipc.createIpcHandler(permissionAccess.open, accessWindow.open)
  ipc.createIpcHandler(permissionAccess.finish, accessWindow.finish)
  ipc.createIpcHandler(permissionAccess.dismiss, accessWindow.dismiss)
}
