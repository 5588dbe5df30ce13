import type { WebPreferences } from 'electron'
import type { HostPlatform } from '#main/lib/host-platform'

export interface PagePreferencesOptions {
  readonly bridgePath: string
  readonly platform: HostPlatform
  readonly webviewTag?: boolean
}

/** How every page of ours runs: in a sandbox, apart from the bridge script, which is its only way to the core. */
export function pagePreferences({ bridgePath, platform, webviewTag = false }: PagePreferencesOptions): WebPreferences {
  return {
    preload: bridgePath,
    contextIsolation: true,
    nodeIntegration: false,
    sandbox: true,
    webviewTag,
    // Otherwise the menu's zoom enlarges every window, the capsule included, and is there again after a restart.
    zoomMode: 'isolated',
    additionalArguments: [`--tessaloom-os=${platform.os}`, `--tessaloom-os-version=${platform.osVersion}`],
  }
}
