import type { NativeTheme, Shell } from 'electron'
import type { MainLogger } from '#main/diagnostics/logger'
import type { LabsFeaturesStore } from '#main/identity/labs-features'
import type { IpcServer } from '#main/ipc/ipc-server'
import type { Os } from '#main/lib/host-platform'
import { validateExternalUrl } from '#main/windows/external-url'
import type { GlassMaterials } from '#main/windows/glass-material'
import type { WindowManager } from '#main/windows/window-manager'
import { registerWindowIpcHandlers } from '#main/windows/windows-ipc'
import { platformChannels } from '#shared/ipc/channels'

export interface CoreIpcOptions {
  readonly ipc: IpcServer
  readonly os: Os
  readonly log: MainLogger
  readonly shell: Pick<Shell, 'openExternal'>
  readonly windowManager: WindowManager
  readonly glass: GlassMaterials
  readonly labsFeatures: LabsFeaturesStore
  setTheme(theme: NativeTheme['themeSource']): void
}

/** Registers what the core itself answers. Runs before any window opens, since pages read some of it while they start. */
export function registerIpcHandlers(options: CoreIpcOptions): void {
  const { ipc, glass, labsFeatures, log } = options
  const channels = platformChannels

  registerWindowIpcHandlers(ipc, options.windowManager)
  ipc.createSyncIpcHandler(channels.contentWindows.getSync, (page) => ({
    windowId: String(page.id),
    target: null,
    locations: [],
  }))
  ipc.createSyncIpcHandler(channels.glass.getMaterialSync, glass.getMaterial)
  ipc.createIpcHandler(channels.theme.set, options.setTheme)
  ipc.createSyncIpcHandler(channels.labsFeatures.getSync, labsFeatures.getSnapshot)
  ipc.createIpcHandler(channels.labsFeatures.set, labsFeatures.set)
  ipc.createIpcHandler(channels.system.openExternal, async (address) => {
    const result = validateExternalUrl(address, options.os)
    if (!result.valid) {
      log.warn('ipc', 'system.openExternal blocked URL', { url: address, reason: result.reason })
      throw new Error(`URL blocked: ${result.reason}`)
    }
    await options.shell.openExternal(result.url.href)
  })
}
