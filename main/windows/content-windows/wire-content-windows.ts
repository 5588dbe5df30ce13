import type { Core } from '#main/lib/core'
import { systemFetch } from '#main/lib/system-network'
import type { Windows } from '../wire-windows'
import { createContentWindowIdentity } from './content-window-identity'
import { registerContentWindowIpc } from './content-window-ipc'

export interface ContentWindowsOptions {
  readonly windows: Windows
  readonly cellId: string
  getToken(): Promise<string | null>
}

export function wireContentWindows(core: Core, { windows, cellId, getToken }: ContentWindowsOptions): void {
  registerContentWindowIpc({
    ipc: core.ipc,
    os: core.platform.os,
    controller: windows.manager.contentWindows,
    getWindows: windows.manager.getAll,
    resolveScope: createContentWindowIdentity({
      backend: { cellId, apiBaseUrl: core.apiBaseUrl },
      getToken,
      fetch: systemFetch,
    }),
    currentToken: getToken,
    navigate: windows.navigation.openStrict,
  })
}
